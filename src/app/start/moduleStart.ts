import { initMessageDb } from '../../chat/conversation/messagesStore';
import { CRASH_REPORTING_DSN } from '../../config';
import { initDailyDb } from '../../daily/dailyStore';
import { initDatesDb } from '../../dates/datesStore';
import { crashReporting } from '../../device/crashReporting';
import { presentPushesInFront } from '../../device/push';
import { keepSplashScreen } from '../../device/splash';
import { initCommunicationDb } from '../../inbox/communicationsStore';
import { initProfilePhotoQueue } from '../../media/photoQueue';
import { initMeetsDb } from '../../meets/meetsStore';
import { initFeedDb } from '../../people/feedStore';
import { initLikesDb } from '../../people/likesStore';
import { initMatchesDb } from '../../people/matchesStore';
import { pause } from '../../services/pause';
import { shellState } from '../shellState';
import { runLegacyMediaUrlMigrationOnce } from './mediaUrlMigration';

export const LOCAL_STORES: readonly (readonly [name: string, open: () => void])[] = [
  ['messages', initMessageDb],
  ['feed', initFeedDb],
  ['likes', initLikesDb],
  ['matches', initMatchesDb],
  ['communications', initCommunicationDb],
  ['daily', initDailyDb],
  ['meets', initMeetsDb],
  ['dates', initDatesDb],
  ['profile-photo-queue', initProfilePhotoQueue],
];

/** The app runs without the cache of a store that can't be opened. */
export function initOptionalLocalStore(name: string, open: () => void): void {
  try {
    open();
  } catch (error) {
    console.warn(`[local-store] ${name} initialization failed; continuing without cache`, error);
  }
}

const FIRST_SCREEN_MS = 1_000;

/**
 * A store opens by itself when it is first used. This spares the first visit to the other tabs that wait; one store at a
 * time, so that the screen in front never waits for all of them.
 */
async function openLocalStores(): Promise<void> {
  await pause(FIRST_SCREEN_MS);
  for (const [name, open] of LOCAL_STORES) {
    initOptionalLocalStore(name, open);
    await pause(0);
  }
}

/** Runs once for each run of the app, before anything is drawn and before any store is used. */
export function moduleStart(): void {
  crashReporting.start({ dsn: CRASH_REPORTING_DSN, traceSampleRate: 0.2 });
  keepSplashScreen().catch(() => {});
  runLegacyMediaUrlMigrationOnce();
  presentPushesInFront();
  const stop = shellState.subscribe(({ booting }) => {
    if (booting) return;
    stop();
    void openLocalStores();
  });
}
