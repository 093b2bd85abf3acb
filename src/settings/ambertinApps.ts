import { getApiBaseUrl } from '../services/requests/apiOrigin';
import type { IconName } from '../ui/Icon';

interface AmbertinApp {
  key: string;
  icon: IconName;
  title: string;
  subtitle: string;
}

/** The maker's other apps. */
export const AMBERTIN_APPS: readonly AmbertinApp[] = [
  { key: 'ringfold', icon: 'diamond-outline', title: 'Ringfold', subtitle: 'Plan your wedding together' },
  { key: 'hearth-way', icon: 'home-outline', title: 'Hearthway', subtitle: 'Run your home as a couple' },
];

/** The source tells where in the app the link was pressed. */
export const ambertinAppLink = (key: string, source: string): string =>
  `${getApiBaseUrl()}/go/${key}?src=${source}&platform=android`;
