/*
 * Passes errors and the root component on to Sentry; a report made before `start` goes nowhere, as
 * no client is set up yet.
 */
import * as Sentry from '@sentry/react-native';
import type { CrashReporting } from './crashReportingTypes';

export const crashReporting: CrashReporting = {
  start({ dsn, traceSampleRate }) {
    Sentry.init({ dsn, enabled: true, tracesSampleRate: traceSampleRate, sendDefaultPii: false });
  },
  report: (error) => {
    Sentry.captureException(error);
  },
  wrapRoot: Sentry.wrap,
};
