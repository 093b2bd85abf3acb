import { useState } from 'react';
import { keyValueStore } from '../device/keyValueStore';
import { toAccountKey } from '../services/session/authScope';
import { whileSameMember } from '../services/session/sameMember';
import type { AuthSession } from '../services/session/session';
import { getSession } from '../services/session/sessionStore';

const SEEN_PREFIX = 'livoza_discover_how_it_works_seen_v1:';

/** Of the member who is in. */
let isSeen = false;

/** Read while the app opens: a note that came after the first card would push it away from under the finger. */
export async function recallHowItWorks({ email }: AuthSession): Promise<void> {
  const isSame = whileSameMember();
  const stored = await keyValueStore.getItem(SEEN_PREFIX + toAccountKey(email)).catch(() => null);
  if (isSame()) isSeen = stored === '1';
}

async function noteSeen(): Promise<void> {
  const isSame = whileSameMember();
  const email = toAccountKey((await getSession())?.email);
  if (!email || !isSame()) return;
  isSeen = true;
  await keyValueStore.setItem(SEEN_PREFIX + email, '1');
}

/** Whether to explain the deck, until the member has read it once. */
export function useHowItWorks(): { isShown: boolean; dismiss: () => void } {
  const [isShown, setIsShown] = useState(() => !isSeen);
  const dismiss = () => {
    setIsShown(false);
    noteSeen().catch(() => {});
  };
  return { isShown, dismiss };
}
