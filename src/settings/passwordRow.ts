import type { IconName } from '../ui/Icon';
import type { AccountAuth } from './useAccountAuth';

interface PasswordRow {
  icon: IconName;
  title: string;
  subtitle: string;
}

const PROVIDERS: Readonly<Record<string, string>> = { google: 'Google', apple: 'Apple' };

export const canAddPassword = (auth: AccountAuth | null): boolean =>
  auth?.can_set_password === true && auth.has_password !== true;

/** What the member can do about their password. */
export function passwordRow(auth: AccountAuth | null): PasswordRow {
  const provider = PROVIDERS[auth?.provider?.trim().toLowerCase() ?? ''];
  if (auth?.has_password) {
    return {
      icon: 'key-outline',
      title: 'Change password',
      subtitle: provider
        ? `Password login is enabled. ${provider} sign-in will still work.`
        : 'Use your current password to choose a new one.',
    };
  }
  if (canAddPassword(auth)) {
    return {
      icon: 'lock-closed-outline',
      title: 'Add password',
      subtitle: provider
        ? `This account currently uses ${provider} sign-in. Add a password and keep using ${provider} too.`
        : 'Add a password to this account without losing your social sign-in.',
    };
  }
  return { icon: 'key-outline', title: 'Password', subtitle: 'Manage how you sign in to Livoza.' };
}
