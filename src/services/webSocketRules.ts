import type { AppStateName } from '../device/appStateTypes';
import { type JsonRecord, parseJsonRecord } from './jsonRecord';

export const WS_RECONNECT_BASE_DELAY_MS = 1000;
export const WS_RECONNECT_MAX_DELAY_MS = 30_000;
export const TYPING_FRAME_MIN_INTERVAL_MS = 2500;

const MAX_DOUBLINGS = 30;

export type PresenceState = 'active' | 'background';

/** A frame of the service, or "ws_open", "ws_close" or "ws_error", which the connection itself tells. */
export type WsEvent = JsonRecord & { readonly type: string };

export function parseWsFrame(text: unknown): WsEvent | null {
  const frame = parseJsonRecord(String(text));
  return typeof frame?.type === 'string' ? (frame as WsEvent) : null;
}

const heldWithin = (value: number, highest: number, otherwise: number): number =>
  Number.isFinite(value) ? Math.min(Math.max(value, 0), highest) : otherwise;

/** The time until the next try: at least half the step, by chance, so that not all phones come back at once. */
export function computeWsReconnectDelayMs(attempt: number, randomFraction: number): number {
  const doublings = heldWithin(Math.floor(attempt), MAX_DOUBLINGS, 0);
  const step = Math.min(WS_RECONNECT_MAX_DELAY_MS, WS_RECONNECT_BASE_DELAY_MS * 2 ** doublings);
  return Math.round(step / 2 + (heldWithin(randomFraction, 1, 0.5) * step) / 2);
}

export const presenceStateForAppState = (appState: AppStateName): PresenceState =>
  appState === 'active' ? 'active' : 'background';

/** A clock that was set back must not silence the member. */
export const shouldSendTypingFrame = (
  lastSentAt: number | undefined,
  now: number,
  minIntervalMs = TYPING_FRAME_MIN_INTERVAL_MS,
): boolean =>
  lastSentAt === undefined || !Number.isFinite(lastSentAt) || now < lastSentAt || now - lastSentAt >= minIntervalMs;
