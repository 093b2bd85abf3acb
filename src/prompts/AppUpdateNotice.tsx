import { useEffect, useState } from 'react';
import { showAlert } from '../device/alert';
import { appFacts } from '../device/appFacts';
import { runningUpdate } from '../device/appUpdates';
import { keyValueStore } from '../device/keyValueStore';
import { openUrl } from '../device/links';
import { isGooglePlayBuild } from '../services/buildFlags';
import {
  APP_UPDATE_DOWNLOAD_URL,
  type AppUpdateKind,
  appUpdateNoticeBody,
  appUpdateNoticeToShow,
  type BuildFacts,
  DOWNLOAD_BY_HAND,
  mayShowAppUpdateNotice,
  type AppUpdateNotice as Notice,
} from './appUpdateRules';
import { PromptSheet } from './PromptSheet';
import { APP_UPDATE_NOTICE_SHOWN_AT_KEY } from './promptKeys';
import { type PromptNavigation, type QuietTabTurn, startActiveClock, takeTurnAfter } from './quietTabTurn';
import { latestServerBuildRequirement } from './serverBuildRequirement';
import { usePromptOnScreen } from './usePromptOnScreen';
import { useRunning } from './useRunning';

const NAME = 'app-update';
const SETTLE_MS = 1500;
const APPLICATION = 'details?id=app.livoza.mobile';

const readBuildFacts = (): BuildFacts => ({
  channel: runningUpdate.channel,
  isGooglePlayBuild: isGooglePlayBuild(),
  nativeBuildVersion: appFacts.buildNumber,
});

const UPDATES = {
  google_play: {
    label: 'Update on Google Play',
    addresses: [`market://${APPLICATION}`, `https://play.google.com/store/apps/${APPLICATION}`],
    failure: {
      title: "Couldn't open Google Play",
      message: 'Open the Play Store, search for Livoza and tap Update.',
    },
  },
  website_apk: {
    label: 'Download update',
    addresses: [APP_UPDATE_DOWNLOAD_URL],
    failure: { title: "Couldn't open the download", message: DOWNLOAD_BY_HAND },
  },
} as const satisfies Record<AppUpdateKind, object>;

async function openUpdate(kind: AppUpdateKind): Promise<void> {
  const { addresses, failure } = UPDATES[kind];
  for (const address of addresses) {
    const isOpen = await openUrl(address).then(
      () => true,
      () => false,
    );
    if (isOpen) return;
  }
  showAlert(failure);
}

/** Waits for a good moment, if there can be anything to tell. */
function waitToTell(turn: Omit<QuietTabTurn, 'decide' | 'show'>, tell: (notice: Notice) => void) {
  return takeTurnAfter(async () => {
    const lastShownAt = await keyValueStore.getItem(APP_UPDATE_NOTICE_SHOWN_AT_KEY).catch(() => null);
    if (!mayShowAppUpdateNotice(readBuildFacts(), lastShownAt, Date.now())) return null;
    let notice: Notice | null = null;
    return {
      ...turn,
      decide: () => {
        notice = appUpdateNoticeToShow(readBuildFacts(), lastShownAt, Date.now(), latestServerBuildRequirement());
        return notice ? 'show' : 'later';
      },
      show: () => {
        keyValueStore.setItem(APP_UPDATE_NOTICE_SHOWN_AT_KEY, String(Date.now())).catch(() => {});
        if (notice) tell(notice);
      },
    };
  });
}

interface AppUpdateNoticeProps {
  enabled: boolean;
  navigation: PromptNavigation;
}

/** Shows once in a run of the app. What covers the app only interrupts it: the member has not answered yet. */
export function AppUpdateNotice({ enabled, navigation }: AppUpdateNoticeProps) {
  const [isUp, show] = usePromptOnScreen(NAME);
  const [notice, setNotice] = useState<Notice | null>(null);
  const clock = useRunning(startActiveClock);
  const isTold = notice !== null;
  useEffect(() => {
    if (!enabled || isTold || !clock) return;
    const turn = { name: NAME, navigation, settleMs: SETTLE_MS, clock } as const;
    return waitToTell(turn, (told) => {
      setNotice(told);
      show(true);
    });
  }, [enabled, isTold, navigation, clock, show]);

  if (!notice) return null;
  const update = () => {
    show(false);
    void openUpdate(notice.kind);
  };
  return (
    <PromptSheet
      visible={enabled && isUp}
      icon="arrow-down-circle"
      title="A new version of Livoza is ready"
      body={appUpdateNoticeBody(notice)}
      action={{ label: UPDATES[notice.kind].label, onPress: update }}
      closeLabel="Later"
      onClose={() => show(false)}
    />
  );
}
