import { logToPhone, subscribeToPhone } from './steering';

export const getLaunchUrl = async (): Promise<string | null> => window.location.href;

export const subscribeToUrls = (listener: (url: string) => void): (() => void) => subscribeToPhone('url', listener);

export async function openUrl(url: string): Promise<void> {
  logToPhone(`open ${url}`);
  window.open(url, '_blank', 'noopener');
}

export async function openAppSettings(): Promise<void> {
  logToPhone('settings');
}
