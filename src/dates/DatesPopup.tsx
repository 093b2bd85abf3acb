/*
 * Invites the member to pick a time for a date, with a day between invitations. The effect hands a
 * turn to awaitInvitation, which looks at the stored marker and asks the service before it offers
 * that turn to the prompt queue. When the turn comes, "decide" asks again and "show" stores the
 * marker, tells the service and passes the answer back to the component, which opens the sheet.
 */
import { useEffect, useState } from 'react';
import { keyValueStore } from '../device/keyValueStore';
import { PromptSheet } from '../prompts/PromptSheet';
import { othersGoFirst } from '../prompts/promptCoordinator';
import { DATES_POPUP_SEEN_KEY_PREFIX } from '../prompts/promptKeys';
import { type PromptNavigation, type QuietTabTurn, startActiveClock, takeTurnAfter } from '../prompts/quietTabTurn';
import { usePromptOnScreen } from '../prompts/usePromptOnScreen';
import { useRunning } from '../prompts/useRunning';
import { type DatesPopupAnswer, fetchDatesPopup, markDatesPopupShown } from '../services/api/datesApi';

const NAME = 'dates-popup';
const SETTLE_MS = 2500;
const ONCE_IN_MS = 86_400_000;

/** A time that lies ahead comes from a wrong clock. */
function shownRecently(marker: string | null, now = Date.now()): boolean {
  // Without a marker this is NaN, which fails the comparisons below, so the popup counts as not
  // shown.
  const shownAt = Number(marker || Number.NaN);
  // Shown 23 hours ago is recent; exactly 24 hours ago no longer is.
  return shownAt > 0 && shownAt <= now && now - shownAt < ONCE_IN_MS;
}

/** Waits for a quiet moment, if the service wants the member invited at all. */
function awaitInvitation(
  marker: string,
  turn: Omit<QuietTabTurn, 'decide' | 'show'>,
  invite: (answer: DatesPopupAnswer) => void,
): () => void {
  return takeTurnAfter(async () => {
    // The marker is read first: if it is recent, the service isn't asked at all.
    if (shownRecently(await keyValueStore.getItem(marker)) || !(await fetchDatesPopup())?.show) return null;
    // Shared by the two callbacks below: "show" passes on what "decide" was told last, not the
    // older answer from above.
    let answer: DatesPopupAnswer | null = null;
    return {
      ...turn,
      decide: async () => {
        // Looked at before the request and again after it, since another prompt can claim the
        // screen in the meantime.
        if (othersGoFirst(NAME)) return 'never';
        answer = await fetchDatesPopup();
        return answer?.show && !othersGoFirst(NAME) ? 'show' : 'later';
      },
      show: () => {
        // A marker that can't be written doesn't hold up the invitation; the next one may then
        // come within the day.
        keyValueStore.setItem(marker, String(Date.now())).catch(() => {});
        void markDatesPopupShown();
        if (answer) invite(answer);
      },
    };
  });
}

interface DatesPopupProps {
  enabled: boolean;
  accountKey: string;
  navigation: PromptNavigation;
  onPickTime: (canPick: boolean, city: string | null) => void;
}

export function DatesPopup({ enabled, accountKey, navigation, onPickTime }: DatesPopupProps) {
  const [isUp, show] = usePromptOnScreen(NAME);
  const [answer, setAnswer] = useState<DatesPopupAnswer | null>(null);
  const clock = useRunning(startActiveClock);
  useEffect(() => {
    // The clock may not be there yet; the effect runs again when it is.
    if (!enabled || !accountKey || !clock) return;
    const turn = { name: NAME, navigation, settleMs: SETTLE_MS, clock } as const;
    const end = awaitInvitation(DATES_POPUP_SEEN_KEY_PREFIX + accountKey, turn, (invited) => {
      setAnswer(invited);
      show(true);
    });
    // Also runs when the account changes, so that an invitation meant for one member doesn't stay
    // up for the next.
    return () => {
      end();
      show(false);
    };
  }, [enabled, accountKey, navigation, clock, show]);

  const pick = () => {
    show(false);
    // Without an answer the member counts as not allowed to pick, and no city is known.
    onPickTime(answer?.canPick ?? false, answer?.city ?? null);
  };
  return (
    <PromptSheet
      visible={isUp}
      icon="calendar"
      title="Go on a date this week"
      body="Pick a time you're free. We'll find someone who picked the same time."
      action={{ label: 'Pick a time', onPress: pick }}
      closeLabel="Not now"
      onClose={() => show(false)}
    />
  );
}
