import { appFacts } from '../device/appFacts';
import { runningUpdate } from '../device/appUpdates';
import { formatCalendarDate } from '../ui/timeFormats';

/** What a member reads out when something is wrong; the second line is empty for the code that the app came with. */
export function appVersion(): { version: string; update: string } {
  const { versionName, buildNumber } = appFacts;
  const { builtIn, createdAt } = runningUpdate;
  return {
    version: `Livoza ${versionName ?? ''}${buildNumber ? ` (${buildNumber})` : ''}`,
    update:
      builtIn || !createdAt ? '' : `Updated ${formatCalendarDate(createdAt.toISOString(), { includeYear: true })}`,
  };
}
