import { createStore } from 'zustand/vanilla';
import { showAlert } from '../device/alert';
import { withNewDeck } from '../people/withNewDeck';
import {
  getPrivacyStatus,
  getPrivacyStatusSnapshot,
  type PauseDuration,
  type PrivacySettings,
  type PrivacyStatus,
  pauseAccount,
  toggleStealth,
  unpauseAccount,
  updatePrivacySettings,
} from '../services/api/privacyApi';
import {
  getProfileStatusBundle,
  getProfileStatusBundleSnapshot,
  isProfileStatusBundleStale,
  type ProfileStatusBundle,
  subscribeProfileStatusBundle,
} from '../services/api/statusBundle';
import { isNotTaken } from '../services/requests/apiErrors';
import { orWhatHolds } from '../services/requests/askWhatHolds';
import { getErrorMessage } from '../services/requests/errorText';
import { readServiceTime } from '../services/serviceTime';
import { isAccountUnavailableError } from '../services/session/accountErrors';
import { settle } from '../services/session/sameMember';
import { onSessionCleared } from '../services/session/sessionStore';

interface PrivacyState {
  /** Null until the service has told it. */
  status: PrivacyStatus | null;
  /** The status couldn't be asked for, and nothing is known from before. */
  hasFailed: boolean;
  /** What the service is being told; one change at a time, because each answer is the whole status. */
  change: { settings: PrivacySettings } | null;
  /** Why the last change of a switch failed; until the next one. */
  problem: { settings: PrivacySettings; text: string } | null;
  /** Null until the screen first opens; from then on it follows the member's status. */
  stealth: boolean | null;
  stealthChange: { enabled: boolean } | null;
}

const UNKNOWN: PrivacyState = {
  status: null,
  hasFailed: false,
  change: null,
  problem: null,
  stealth: null,
  stealthChange: null,
};

/** What others see of the member. It outlives the screen, as do changes that are on their way. */
export const privacy = createStore<PrivacyState>(() => UNKNOWN);

const { getState, setState } = privacy;

/** How many changes have ended: an answer that was asked for before one knows less. */
let ended = 0;

let isInFront = false;

onSessionCleared(() => setState(UNKNOWN, true));

const takeStealth = (bundle: ProfileStatusBundle | null): void =>
  setState({ stealth: bundle?.stealth?.enabled ?? false });

subscribeProfileStatusBundle(takeStealth);

/** What the phone knows, at once. */
export function openPrivacy(): void {
  setState(({ status }) => ({ status: getPrivacyStatusSnapshot() ?? status, problem: null }));
  if (getState().stealth === null) takeStealth(getProfileStatusBundleSnapshot());
}

/** The member has the screen before them, until the returned function is called. */
export function visitPrivacy(): () => void {
  isInFront = true;
  return () => {
    isInFront = false;
  };
}

export async function refreshPrivacy(): Promise<void> {
  if (isProfileStatusBundleStale()) getProfileStatusBundle().catch(() => {});
  const before = ended;
  setState({ hasFailed: false });
  await settle(getPrivacyStatus(), {
    done: (status) => ended === before && setState({ status }),
    failed: () => setState(({ status }) => ({ hasFailed: !status })),
  });
}

const isSetTo = (status: PrivacyStatus | null, settings: PrivacySettings): boolean =>
  (Object.keys(settings) as (keyof PrivacySettings)[]).every((name) => status?.[name] === settings[name]);

interface Change {
  /** As the screen calls it. */
  name: string;
  settings?: PrivacySettings;
  request: () => Promise<PrivacyStatus>;
  done?: () => void;
  /** Tells whoever has the screen before them. */
  failed: (message: string) => void;
}

/** Without an answer the change may have been taken: another try would undo it. */
const tellInAlert = (name: string, error: unknown): void =>
  showAlert(
    isNotTaken(error)
      ? { title: `“${name}” not saved`, message: getErrorMessage(error) }
      : {
          title: `“${name}” may not be saved`,
          message: isInFront ? getErrorMessage(error) : 'See in Privacy & Security how it is set.',
        },
  );

async function tell({ name, settings, request, done, failed }: Change): Promise<void> {
  if (getState().change) return;
  const change = { settings: settings ?? {} };
  setState({ change, problem: null });
  await settle(request(), {
    done(status) {
      setState({ status });
      done?.();
    },
    failed(error) {
      if (isAccountUnavailableError(error)) return;
      // A switch shows how it is as soon as that is known; an alert can't take itself back.
      if (isInFront && (settings || isNotTaken(error))) failed(getErrorMessage(error));
      else tellInAlert(name, error);
    },
  });
  // The next member may have begun one of their own.
  if (getState().change !== change) return;
  ended += 1;
  setState({ change: null });
  // Without an answer, the change may have been taken all the same.
  void refreshPrivacy();
}

export const SETTING_TITLES: Readonly<Record<keyof PrivacySettings, string>> = {
  show_last_active: 'Show last active',
  show_location: 'Show my location',
};

/** Shown at once; it goes back when the service doesn't take it, and the member hears of it wherever they are. */
export async function changePrivacySettings(settings: PrivacySettings): Promise<void> {
  if (!getState().status) return;
  const [name] = Object.keys(settings) as [keyof PrivacySettings];
  await tell({
    name: SETTING_TITLES[name],
    settings,
    request: () =>
      orWhatHolds(updatePrivacySettings(settings), getPrivacyStatus, (status) => isSetTo(status, settings)),
    failed: (message) => setState({ problem: { settings, text: message || 'Could not update setting. Try again.' } }),
  });
}

export const pause = (duration: PauseDuration): Promise<void> =>
  tell({
    name: 'Pause account',
    request: () =>
      withNewDeck(orWhatHolds(pauseAccount(duration), getPrivacyStatus, (status) => pausedUntil(status) !== null)),
    done: () => showAlert({ title: 'Account Paused', message: "You won't appear in discovery until you resume." }),
    failed: (message) => showAlert({ title: 'Error', message: message || 'Could not pause account.' }),
  });

export const resume = (): Promise<void> =>
  tell({
    name: 'Resume Account',
    request: () =>
      withNewDeck(orWhatHolds(unpauseAccount(), getPrivacyStatus, (status) => pausedUntil(status) === null)),
    done: () => showAlert({ title: 'Resumed', message: 'Your account is active again.' }),
    failed: (message) => showAlert({ title: 'Error', message: message || 'Could not resume account.' }),
  });

const setStealth = (enabled: boolean): Promise<{ enabled: boolean }> =>
  orWhatHolds(
    toggleStealth(enabled),
    async () => (await getProfileStatusBundle(true))?.stealth,
    (stealth) => stealth.enabled === enabled,
  );

export async function changeStealth(enabled: boolean): Promise<void> {
  if (getState().stealthChange) return;
  const stealthChange = { enabled };
  setState({ stealthChange });
  await settle(setStealth(enabled), {
    done: (status) => setState({ stealth: status.enabled }),
    failed(error) {
      if (isAccountUnavailableError(error)) return;
      if (!isInFront && !isNotTaken(error)) return tellInAlert('Incognito mode', error);
      showAlert({ title: 'Stealth Mode', message: getErrorMessage(error) || 'Could not toggle stealth mode.' });
    },
  });
  if (getState().stealthChange === stealthChange) setState({ stealthChange: null });
}

/** The status with what the member has just switched. */
export const shownStatus = ({ status, change }: PrivacyState): PrivacyStatus | null =>
  status && { ...status, ...change?.settings };

/** Why the last switch went back; empty once it turns out that only the answer was lost. */
export const shownProblem = ({ status, problem }: PrivacyState): string =>
  !problem || isSetTo(status, problem.settings) ? '' : problem.text;

/** The time until which the account rests; null once that has passed. */
export function pausedUntil(status: PrivacyStatus | null, now = Date.now()): string | null {
  const until = readServiceTime(status?.paused_until);
  return until && until.getTime() > now ? (status?.paused_until ?? null) : null;
}

export const forgetProblem = (): void => setState({ problem: null });
