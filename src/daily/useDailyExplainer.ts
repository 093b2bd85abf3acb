import { useEffect, useRef } from 'react';
import { showAlert } from '../device/alert';
import { keyValueStore } from '../device/keyValueStore';
import { memberKey } from './memberKey';

/** The matchmaker's prompt waits for this marker too. */
const SEEN_PREFIX = 'livoza_daily_intro_explainer_seen_v1:';

async function explainOnce(): Promise<void> {
  const key = await memberKey(SEEN_PREFIX);
  const seen = key && (await keyValueStore.getItem(key).catch(() => null));
  if (seen === '1') return;
  const remember = () => {
    if (key) keyValueStore.setItem(key, '1').catch(() => {});
  };
  showAlert({
    title: 'Built for intentional introductions',
    message:
      'Daily uses relationship intent, values answers, profile depth, verification, and where you both call home, across Southern Africa and the diaspora, to keep introductions smaller and more relevant.',
    buttons: [{ text: 'Got it', onPress: remember }],
  });
}

/** Tells a member, with their first introductions before them, how those are chosen. */
export function useDailyExplainer(hasPeople: boolean): void {
  const isTried = useRef(false);
  useEffect(() => {
    if (!hasPeople || isTried.current) return;
    isTried.current = true;
    void explainOnce();
  }, [hasPeople]);
}
