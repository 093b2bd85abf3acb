import { requireOptionalNativeModule } from 'expo';
import type { LauncherIcons } from './launcherIconTypes';

/** Our own module, see modules/launcher-icon. Installs from before it lack it. */
export const launcherIcons = requireOptionalNativeModule<LauncherIcons>('LivozaAppIcon');
