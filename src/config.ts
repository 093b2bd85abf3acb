import { DEFAULT_SERVICE_ORIGIN } from './device/defaultServiceOrigin';

/**
 * What a build decides. Without a setting the app works against the local service.
 * The bundler replaces each `process.env` below by its value, so the names must stand there in full.
 */
const text = (value: string | undefined, fallback: string): string => value?.trim() || fallback;

const list = (value: string | undefined, fallback: readonly string[]): readonly string[] => {
  const entries = (value ?? '').split(',').map((entry) => entry.trim());
  return entries.some(Boolean) ? entries.filter(Boolean) : fallback;
};

export const PRODUCTION_API_ORIGIN = text(process.env.EXPO_PUBLIC_PRODUCTION_API_ORIGIN, DEFAULT_SERVICE_ORIGIN);
export const API_ORIGIN = text(process.env.EXPO_PUBLIC_API_ORIGIN, PRODUCTION_API_ORIGIN);
export const APPROVED_API_ORIGINS = list(process.env.EXPO_PUBLIC_APPROVED_API_ORIGINS, []);
export const EARLIER_API_ORIGINS = list(process.env.EXPO_PUBLIC_EARLIER_API_ORIGINS, []);

export const MEDIA_ORIGIN = text(process.env.EXPO_PUBLIC_MEDIA_ORIGIN, PRODUCTION_API_ORIGIN);
export const FORMER_STORAGE_ORIGIN = text(process.env.EXPO_PUBLIC_FORMER_STORAGE_ORIGIN, '');

export const LEGAL_ORIGIN = text(process.env.EXPO_PUBLIC_LEGAL_ORIGIN, PRODUCTION_API_ORIGIN);
export const WEB_HOSTS = list(process.env.EXPO_PUBLIC_WEB_HOSTS, ['localhost']);
export const MAP_SEARCH_URL = text(process.env.EXPO_PUBLIC_MAP_SEARCH_URL, 'https://www.openstreetmap.org/search');
export const LOCATION_SHARING_HELP_URL = 'https://support.google.com/maps/answer/7326816';
export const PAYMENT_GATEWAY_HOST = text(process.env.EXPO_PUBLIC_PAYMENT_GATEWAY_HOST, 'gateway.test');

/** Empty: nothing is reported. */
export const CRASH_REPORTING_DSN = text(process.env.EXPO_PUBLIC_CRASH_REPORTING_DSN, '');
export const SUPPORT_EMAIL = text(process.env.EXPO_PUBLIC_SUPPORT_EMAIL, 'support@livoza.example');

export const GOOGLE_WEB_CLIENT_ID = text(process.env.EXPO_PUBLIC_GOOGLE_WEB_CLIENT_ID, '');
export const GOOGLE_ANDROID_CLIENT_ID = text(process.env.EXPO_PUBLIC_GOOGLE_ANDROID_CLIENT_ID, '');
export const GOOGLE_IOS_CLIENT_ID = text(process.env.EXPO_PUBLIC_GOOGLE_IOS_CLIENT_ID, '');

export const PUSH_PROJECT_ID = text(process.env.EXPO_PUBLIC_PUSH_PROJECT_ID, '');
export const UPDATE_CHANNEL = text(process.env.EXPO_PUBLIC_UPDATE_CHANNEL, '');
