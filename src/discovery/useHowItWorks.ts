import { useEffect, useState } from 'react';
import { keyValueStore } from '../device/keyValueStore';
import { toAccountKey } from '../services/session/authScope';
import { getSession } from '../services/session/sessionStore';

const SEEN_PREFIX = 'livoza_discover_how_it_works_seen_v1:';

async function seenKey(): Promise<string | null> {
  const email = toAccountKey((await getSession())?.email);
  return email && SEEN_PREFIX + email;
}

async function readSeen(): Promise<boolean> {
  const key = await seenKey();
  return Boolean(key) && (await keyValueStore.getItem(key ?? '')) === '1';
}

async function writeSeen(): Promise<void> {
  const key = await seenKey();
  if (key) await keyValueStore.setItem(key, '1');
}

/** Whether to explain the deck, until the member has read it once; null for the moment in which nobody knows. */
export function useHowItWorks(): { isShown: boolean | null; dismiss: () => void } {
  const [isShown, setIsShown] = useState<boolean | null>(null);
  useEffect(() => {
    readSeen().then(
      (seen) => setIsShown(!seen),
      () => setIsShown(true),
    );
  }, []);
  const dismiss = () => {
    setIsShown(false);
    writeSeen().catch(() => {});
  };
  return { isShown, dismiss };
}
