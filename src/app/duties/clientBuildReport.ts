import { appFacts } from '../../device/appFacts';
import type { AppFacts } from '../../device/appFactsTypes';
import { runningUpdate } from '../../device/appUpdates';
import type { RunningUpdate } from '../../device/appUpdatesTypes';
import { type ClientBuildReport, sendClientBuildReport } from '../../services/api/accountApi';
import { isGooglePlayBuild } from '../../services/buildFlags';

const VERSION = /^[a-z\d][a-z\d._+-]{0,39}$/i;
const BUILD = /^\d{1,8}$/;
const BUILD_MAX = 10_000_000;
const UPDATE_ID = /^[a-f\d][a-f\d-]{7,35}$/i;
const RUNTIME = /^[a-z\d][a-z\d._-]{0,19}$/i;
const MAKER = /^[a-z\d][a-z\d ._+()/-]{0,39}$/i;
const MODEL = /^[a-z\d][a-z\d ._+()/-]{0,59}$/i;

/** Null for a text that the service would refuse. */
const checked = (text: string | null, pattern: RegExp): string | null => {
  const trimmed = text?.trim() ?? '';
  return pattern.test(trimmed) ? trimmed : null;
};

function readBuildNumber(text: string | null): number | null {
  const build = Number(checked(text, BUILD));
  return build >= 1 && build <= BUILD_MAX ? build : null;
}

/** Null for an app that knows neither its version nor its build. */
export function buildClientBuildReport(
  app: AppFacts,
  update: RunningUpdate,
  isStoreBuild: boolean,
): ClientBuildReport | null {
  const version = checked(app.versionName, VERSION);
  const build = readBuildNumber(app.buildNumber);
  if (version === null && build === null) return null;
  return {
    surface: isStoreBuild ? 'android_play' : 'android_apk',
    version,
    build,
    update_id: update.builtIn ? null : checked(update.updateId, UPDATE_ID),
    runtime: checked(update.runtimeVersion, RUNTIME),
    device_maker: checked(app.deviceMaker, MAKER),
    device_model: checked(app.deviceModel, MODEL),
  };
}

export const clientBuildReportKey = (accountKey: string, report: ClientBuildReport): string =>
  [accountKey, report.surface, report.version, report.build, report.update_id, report.runtime].join('|');

let recorded: string | null = null;
let sending: string | null = null;

/** Tells the service which build the member uses, once in each run of the app. Returns at once. */
export function reportClientBuildOnce(accountKey: string): void {
  const report = accountKey ? buildClientBuildReport(appFacts, runningUpdate, isGooglePlayBuild()) : null;
  if (!report) return;
  const key = clientBuildReportKey(accountKey, report);
  if (key === recorded || key === sending) return;
  sending = key;
  void sendClientBuildReport(report)
    .catch(() => false)
    .then((isRecorded) => {
      if (isRecorded) recorded = key;
      if (sending === key) sending = null;
    });
}
