import type { LauncherIcons } from './launcherIconTypes';
import { steering } from './steering';

export const launcherIcons: LauncherIcons | null = {
  getAvailableIcons: () => steering.launcherIcon.available,
  getActiveIcon: () => steering.launcherIcon.active,
  async setActiveIcon(key) {
    if (steering.launcherIcon.fails) throw new Error('The launcher has no such icon.');
    steering.launcherIcon.active = key;
  },
};
