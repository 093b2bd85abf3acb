/*
 * Asks the service whether newer code exists, downloads it, and reloads the app once canSwitchNow
 * allows it. Asking happens at the start and at later openings, if shouldAskAgain agrees. A
 * finished download only sets isPending; the reload is tried after an ask, at an opening, when a
 * pending update is reported and, if urgent, at a route change. A changed time zone also counts as
 * pending.
 */
import { getAppState, subscribeToAppState } from '../../device/appState';
import {
  downloadUpdate,
  isUpdateAvailable,
  reloadApp,
  runningUpdate,
  subscribeToPendingUpdate,
} from '../../device/appUpdates';
import { noteServerBuildRequirement } from '../../prompts/serverBuildRequirement';
import { fetchApiAttempt } from '../../services/requests/apiAttempt';
import { queryOf } from '../../services/requests/serviceCalls';
import { selectGate } from '../account/gates';
import { getShell } from '../shellState';
import {
  canSwitchNow,
  DEFAULT_CHECK_AFTER_MS,
  shouldAskAgain,
  shouldCheckForUpdate,
  type UpdateStatus,
  updateStatus,
} from './updateRules';

const TIMEOUT_MS = 6_000;

/**
 * Shared by the whole module, while the updater's other state lives inside keepAppUpdated; each
 * opening clears it.
 */
let isTouched = false;

/** The member has begun to use the app: it must not start again under their hands. */
export function noteUpdateTouch(): void {
  isTouched = true;
}

async function fetchUpdateStatus(): Promise<UpdateStatus | null> {
  const { channel, runtimeVersion, updateId, createdAt } = runningUpdate;
  // Null here doesn't end the check: shouldCheckForUpdate takes it as a reason to ask the update
  // service.
  if (!runtimeVersion) return null;
  const query = queryOf({
    channel: channel || 'production-apk-website',
    runtime: runtimeVersion,
    update_id: updateId,
    created_at: createdAt?.toISOString(),
  });
  const response = await fetchApiAttempt(`/app/update-status${query}`, {}, null, TIMEOUT_MS).catch(() => null);
  const reply: unknown = response?.ok ? await response.json().catch(() => null) : null;
  // Gets the raw reply, because updateStatus doesn't list the build requirement among its fields.
  noteServerBuildRequirement(reply);
  return updateStatus(reply) ?? null;
}

const readTimeZone = (): string => new Intl.DateTimeFormat().resolvedOptions().timeZone;

export interface Screens {
  /** The screens that lie upon each other, the one in front last. */
  getRouteNames: () => string[];
  subscribeToRouteChanges: (listener: () => void) => () => void;
}

/** Fetches newer code, and starts the app in it at a moment when nobody minds. Gives the stop function. */
export function keepAppUpdated({ getRouteNames, subscribeToRouteChanges }: Screens): () => void {
  const lastAsk = { askedAt: 0, checkAfterMs: DEFAULT_CHECK_AFTER_MS, wasBehind: false };
  let openedAt = Date.now();
  let isUrgent = false;
  let isPending = false;
  let isAsking = false;
  let isSwitching = false;
  let timeZone: string | null = null;

  const trySwitch = () => {
    const shell = getShell();
    const maySwitch = canSwitchNow({
      isInFront: getAppState() === 'active',
      isAtGate: shell.appLocked || !['main', 'signedOut'].includes(selectGate(shell).kind),
      isPending,
      isUrgent,
      routeNames: getRouteNames(),
      isTouched,
      openForMs: Date.now() - openedAt,
    });
    // One reload at a time. If it fails, the mark is released and isPending stays, so the next
    // occasion tries again.
    if (isSwitching || !maySwitch) return;
    isSwitching = true;
    reloadApp().catch(() => {
      isSwitching = false;
    });
  };

  const askService = async () => {
    const status = await fetchUpdateStatus();
    // Without a status, the urgency and interval from the last answer stay in force.
    if (status) {
      isUrgent = status.urgent === true;
      lastAsk.wasBehind = status.behind === true;
      if (status.check_after_seconds) lastAsk.checkAfterMs = status.check_after_seconds * 1000;
    }
    if (!shouldCheckForUpdate(status)) return;
    if ((await isUpdateAvailable()) && (await downloadUpdate())) isPending = true;
    // Not reached when the check or download throws; a wasBehind of true then lets the next
    // opening ask without waiting.
    lastAsk.wasBehind = false;
  };

  const ask = async () => {
    if (isAsking || isSwitching || !shouldAskAgain(lastAsk, Date.now())) return;
    isAsking = true;
    lastAsk.askedAt = Date.now();
    // Errors end here, so isAsking is released and an update that was already pending still gets
    // its try.
    await askService().catch(() => {});
    isAsking = false;
    trySwitch();
  };

  const noteOpened = () => {
    openedAt = Date.now();
    isTouched = false;
  };

  const stopPending = subscribeToPendingUpdate(() => {
    isPending = true;
    trySwitch();
  });
  if (!runningUpdate.enabled) return stopPending;

  let appState = getAppState();
  const stops = [
    stopPending,
    subscribeToAppState((next) => {
      const isOpened = next === 'active' && appState !== 'active';
      appState = next;
      if (!isOpened) return;
      // Comes before trySwitch, which judges by the time since opening and by the touch mark.
      noteOpened();
      // The running code goes on telling all times by the old one.
      if (timeZone !== null && timeZone !== readTimeZone()) isPending = true;
      trySwitch();
      void ask();
    }),
    subscribeToRouteChanges(() => {
      if (isUrgent) trySwitch();
    }),
  ];
  noteOpened();
  // Reading it takes a moment, which the start doesn't have.
  void ask().then(() => {
    // Until the first ask is over this stays null, and an opening compares no time zones.
    timeZone = readTimeZone();
  });
  return () => {
    for (const stop of stops) stop();
  };
}
