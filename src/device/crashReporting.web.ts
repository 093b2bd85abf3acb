/*
 * Sends nothing to a service: `new Error('no space')` just becomes the log line `crash no space`.
 */
import type { CrashReporting } from './crashReportingTypes';
import { logToPhone } from './steering';

export const crashReporting: CrashReporting = {
  start: () => {},
  report(error) {
    logToPhone(`crash ${error instanceof Error ? error.message : String(error)}`);
  },
  wrapRoot: (root) => root,
};
