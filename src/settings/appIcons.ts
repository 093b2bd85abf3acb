import alternatives from '../../assets/launcher/icons.json';
import { launcherIcons } from '../device/launcherIcon';

export interface AppIcon {
  key: string;
  /** Stands under the icon. */
  label: string;
}

export const STANDARD_APP_ICON: AppIcon = { key: 'livoza', label: 'Livoza' };

/** The Android project is made from the same list. */
export const APP_ICON_ALTERNATIVES: readonly AppIcon[] = alternatives;

/** None when there is nothing to choose from. */
export function appIconChoices(installed: readonly string[]): AppIcon[] {
  const offered = APP_ICON_ALTERNATIVES.filter(({ key }) => installed.includes(key));
  return offered.length > 0 ? [STANDARD_APP_ICON, ...offered] : [];
}

/** What this install offers, and which one it shows. */
export function readAppIcons(): { choices: AppIcon[]; active: string } {
  const choices = appIconChoices(orNull(() => launcherIcons?.getAvailableIcons()) ?? []);
  const active = orNull(() => launcherIcons?.getActiveIcon());
  return { choices, active: choices.find(({ key }) => key === active)?.key ?? STANDARD_APP_ICON.key };
}

function orNull<Answer>(ask: () => Answer): Answer | null {
  try {
    return ask();
  } catch {
    return null;
  }
}

export async function setActiveAppIconKey(key: string): Promise<void> {
  if (!launcherIcons) throw new Error('App icons are not available on this install.');
  await launcherIcons.setActiveIcon(key);
}

export const appIconChangeConfirmation = ({ key, label }: AppIcon): { title: string; message: string } => ({
  title: key === STANDARD_APP_ICON.key ? 'Change back to the Livoza icon?' : `Change the icon to ${label}?`,
  message: `Livoza may close. Open it again from the icon named “${label}”. If the old icon was on your home screen, you may need to add the new one from your app list.`,
});
