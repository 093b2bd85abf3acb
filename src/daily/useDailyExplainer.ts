/*
 * Explains in an alert how introductions are chosen, once there are people to look at. Two guards
 * keep it from repeating: a ref for as long as the component is mounted, and a stored marker of
 * the member for later visits.
 */
import { useEffect, useRef } from 'react';
import { showAlert } from '../device/alert';
import { keyValueStore } from '../device/keyValueStore';
import { atMemberEntry } from '../services/session/memberStorage';

/** The matchmaker's prompt waits for this marker too. */
const SEEN_PREFIX = 'livoza_daily_intro_explainer_seen_v1:';

/**
 * Runs when the button is pressed, not when the alert appears: an explanation that nobody
 * confirmed comes again at a later mount.
 */
const remember = () => atMemberEntry(SEEN_PREFIX, (key) => keyValueStore.setItem(key, '1'));

async function explainOnce(): Promise<void> {
  const seen = await atMemberEntry(SEEN_PREFIX, (key) => keyValueStore.getItem(key));
  if (seen === '1') return;
  showAlert({
    title: 'Built for intentional introductions',
    message:
      'Daily uses relationship intent, values answers, profile depth, verification, and where you both call home, across Southern Africa and the diaspora, to keep introductions smaller and more relevant.',
    buttons: [{ text: 'Got it', onPress: () => void remember() }],
  });
}

/** Tells a member, with their first introductions before them, how those are chosen. */
export function useDailyExplainer(hasPeople: boolean): void {
  // Set before the marker is read. Otherwise people who go and come back during that read could
  // bring up a second alert.
  const isTried = useRef(false);
  useEffect(() => {
    if (!hasPeople || isTried.current) return;
    isTried.current = true;
    void explainOnce();
  }, [hasPeople]);
}
