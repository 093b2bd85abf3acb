import { getAppState } from '../../device/appState';
import { isRecent } from '../../device/isRecent';
import { sendForegroundHeartbeat } from '../../services/api/accountApi';
import { isForegroundPresenceOnSocket } from '../../services/webSocket';
import { isUsable } from '../account/gates';
import { getShell } from '../shellState';

const MIN_GAP_MS = 25_000;

const newMemory = () => ({ isRunning: false, lastSuccessAt: 0 });

let memory = newMemory();

export const resetHeartbeat = (): void => {
  memory = newMemory();
};

/** Tells the service that the member is here, unless the live connection says so already. Never rejects. */
export async function runForegroundHeartbeat({ force = false }: { force?: boolean } = {}): Promise<void> {
  if (!isUsable(getShell()) || getAppState() !== 'active') return;
  const own = memory;
  if (own.isRunning) return;
  if (!force && (isRecent(own.lastSuccessAt, MIN_GAP_MS) || isForegroundPresenceOnSocket())) return;
  own.isRunning = true;
  const reply = await sendForegroundHeartbeat().catch(() => null);
  own.isRunning = false;
  if (reply !== null) own.lastSuccessAt = Date.now();
}
