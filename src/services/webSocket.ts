import { getAppState, subscribeToAppState } from '../device/appState';
import { onBackOnline } from '../device/backOnline';
import { subscribeToAppLifecycle } from './lifecycleBus';
import { getWsBaseUrl } from './requests/apiOrigin';
import { getUsableSession } from './requests/requestRoad';
import { getAccountLock } from './session/accountLock';
import {
  type AuthSessionScope,
  captureAuthSessionScope,
  getCurrentAuthSessionScope,
  isAuthSessionScopeCurrent,
} from './session/authScope';
import { getOrCreateDeviceId } from './session/deviceId';
import {
  computeWsReconnectDelayMs,
  type PresenceState,
  parseWsFrame,
  presenceStateForAppState,
  shouldSendTypingFrame,
  type WsEvent,
} from './webSocketRules';

interface Connection {
  socket: WebSocket;
  scope: AuthSessionScope;
  /** The service has accepted the token. */
  ready: boolean;
  foregroundPresence: boolean;
  lastPresence: PresenceState | null;
}

type WsHandler = (event: WsEvent) => void;

/** The one connection. What a socket reports after it was replaced or closed here is not heard any more. */
let connection: Connection | null = null;
/** Stands for the attempt that is still fetching its session; an attempt that finds another here gives up. */
let opening: symbol | null = null;
let inBackground = false;
let followsAppState = false;
let reconnectCount = 0;
let reconnectTimer: ReturnType<typeof setTimeout> | undefined;
let clientId: string | null = null;
const handlers = new Set<WsHandler>();
const typingSentAt = new Map<number, number>();

export function addWsHandler(handler: WsHandler): void {
  handlers.add(handler);
  connect();
}

export function removeWsHandler(handler: WsHandler): void {
  handlers.delete(handler);
}

export function ensureWsConnected(): void {
  followAppState();
  if (inBackground || getAccountLock()) return;
  clearTimeout(reconnectTimer);
  connect();
}

/** Closes the socket until the next `ensureWsConnected`; the handlers stay. */
export const pauseWebSocket = (): void => closeQuietly();

export function disconnectWebSocket(): void {
  handlers.clear();
  typingSentAt.clear();
  reconnectCount = 0;
  closeQuietly();
}

export function wsSendTyping(targetUserId: number, matchId: number): void {
  const now = Date.now();
  const areIds = [targetUserId, matchId].every((id) => Number.isInteger(id) && id > 0);
  if (!areIds || !shouldSendTypingFrame(typingSentAt.get(matchId), now)) return;
  if (send({ type: 'typing', target_id: targetUserId, match_id: matchId })) typingSentAt.set(matchId, now);
}

/** Whether frames come in: while a connection is being tried, none do. */
export const isWsReady = (): boolean => connection?.ready ?? false;

/** Whether the service knows by this socket that the member is here; the shell then needs no heartbeat call. */
export const isForegroundPresenceOnSocket = (): boolean =>
  connection?.socket.readyState === WebSocket.OPEN &&
  connection.ready &&
  connection.foregroundPresence &&
  clientId !== null &&
  connection.lastPresence === 'active';

function followAppState(): void {
  if (followsAppState) return;
  followsAppState = true;
  inBackground = getAppState() === 'background';
  subscribeToAppState((state) => sendPresence(presenceStateForAppState(state)));
  subscribeToAppLifecycle({
    onBackground() {
      inBackground = true;
      sendPresence('background');
      closeQuietly();
    },
    onForeground() {
      inBackground = false;
      if (handlers.size > 0) ensureWsConnected();
    },
  });
  // Else it waits for its next attempt, and with it other people's words and the numbers on the tabs.
  onBackOnline(() => {
    if (handlers.size > 0) ensureWsConnected();
  });
}

const isLive = ({ socket }: Connection): boolean =>
  socket.readyState === WebSocket.CONNECTING || socket.readyState === WebSocket.OPEN;

function connect(): void {
  followAppState();
  if (inBackground) return;
  if (connection && isLive(connection)) {
    if (isAuthSessionScopeCurrent(connection.scope)) return;
    closeQuietly();
  }
  if (opening) return;
  const attempt = Symbol('opening');
  opening = attempt;
  void openSocket(attempt);
}

async function openSocket(attempt: symbol): Promise<void> {
  const session = await getUsableSession().catch(() => null);
  // Paused, signed out or sent to the background meanwhile.
  if (opening !== attempt) return;
  opening = null;
  const scope = captureAuthSessionScope(session);
  if (!session || !scope || !isAuthSessionScopeCurrent(scope, session)) {
    // With nobody listening there may be nobody signed in: then this would go on for ever.
    if (handlers.size > 0) scheduleReconnect();
    return;
  }
  try {
    listenTo(new WebSocket(`${getWsBaseUrl()}/ws`), scope, session.accessToken);
  } catch {
    scheduleReconnect();
  }
}

function listenTo(socket: WebSocket, scope: AuthSessionScope, accessToken: string): void {
  const own: Connection = { socket, scope, ready: false, foregroundPresence: false, lastPresence: null };
  connection = own;
  socket.onopen = () => {
    if (connection !== own) socket.close();
    else if (!isAuthSessionScopeCurrent(scope)) replaceStale();
    else send({ type: 'auth', token: accessToken });
  };
  socket.onmessage = ({ data }) => {
    if (connection !== own) return;
    if (!isAuthSessionScopeCurrent(scope)) return replaceStale();
    const frame = parseWsFrame(data);
    if (frame?.type === 'ws_ready') becomeReady(own, frame.foreground_presence === true);
    else if (frame?.type === 'ping') send({ type: 'pong' });
    else if (frame) tellHandlers(frame);
  };
  socket.onclose = () => {
    if (connection !== own) return;
    connection = null;
    // An attempt that fails ends nothing.
    if (own.ready) tellHandlers({ type: 'ws_close' });
    scheduleReconnect();
  };
  socket.onerror = () => {
    if (connection === own) tellHandlers({ type: 'ws_error' });
    socket.close();
  };
}

function becomeReady(own: Connection, foregroundPresence: boolean): void {
  reconnectCount = 0;
  Object.assign(own, { ready: true, foregroundPresence, lastPresence: null });
  sendPresence(presenceStateForAppState(getAppState()));
  if (foregroundPresence && !clientId) void introducePhone(own).catch(() => {});
  tellHandlers({ type: 'ws_open' });
}

/** Learns the phone's name once, and tells the presence again with it. */
async function introducePhone(own: Connection): Promise<void> {
  const session = await getUsableSession().catch(() => null);
  const deviceId = session?.deviceId || (await getOrCreateDeviceId());
  if (!deviceId || connection !== own) return;
  clientId = deviceId;
  own.lastPresence = null;
  sendPresence(presenceStateForAppState(getAppState()));
}

function sendPresence(state: PresenceState): void {
  if (!connection?.ready || connection.lastPresence === state) return;
  const phone = { client_id: clientId, platform: 'android', device_os: 'android' };
  const isNamed = state === 'active' && connection.foregroundPresence && clientId;
  if (send({ type: 'presence', state, ...(isNamed && phone) })) connection.lastPresence = state;
}

function send(frame: WsEvent): boolean {
  if (connection?.socket.readyState !== WebSocket.OPEN) return false;
  try {
    connection.socket.send(JSON.stringify(frame));
    return true;
  } catch {
    return false;
  }
}

function tellHandlers(event: WsEvent): void {
  for (const handler of [...handlers]) {
    try {
      handler(event);
    } catch (error) {
      console.warn('[ws] a handler failed', error);
    }
  }
}

/** No handler hears of it, and nothing opens again by itself. */
function closeQuietly(): void {
  clearTimeout(reconnectTimer);
  opening = null;
  const socket = connection?.socket;
  connection = null;
  try {
    socket?.close();
  } catch {
    // It was closed already.
  }
}

/** Another account, or nobody, is signed in now. */
function replaceStale(): void {
  closeQuietly();
  if (getCurrentAuthSessionScope() && handlers.size > 0) scheduleReconnect();
}

function scheduleReconnect(): void {
  if (inBackground || getAccountLock()) return;
  clearTimeout(reconnectTimer);
  reconnectTimer = setTimeout(connect, computeWsReconnectDelayMs(reconnectCount, Math.random()));
  reconnectCount += 1;
}
