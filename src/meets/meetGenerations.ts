import { toAccountKey } from '../services/session/authScope';

/**
 * The state of an account's events when something was asked for. An answer whose stamp is no longer current was
 * overtaken by a reservation, a payment, a change to a hosted meetup or a sign-out, and is neither shown nor stored.
 */
export interface MeetDataGeneration {
  globalGeneration: number;
  ownerKey: string;
  ownerGeneration: number;
  /** Null for a stamp of the whole account. */
  eventId: number | null;
  eventGeneration: number;
}

let globalGeneration = 0;
/** How often the data of an account, or of one of its events, has changed. */
const generations = new Map<string, number>();

const toEventId = (eventId: number | undefined) => (eventId !== undefined && Number.isFinite(eventId) ? eventId : null);
const eventGenerationKey = (ownerKey: string, eventId: number) => `${ownerKey}:${eventId}`;

const read = (key: string) => generations.get(key) ?? 0;
const raise = (key: string) => generations.set(key, read(key) + 1);

export function captureMeetDataGeneration(owner: string | null | undefined, event?: number): MeetDataGeneration {
  const ownerKey = toAccountKey(owner);
  const eventId = toEventId(event);
  return {
    globalGeneration,
    ownerKey,
    ownerGeneration: read(ownerKey),
    eventId,
    eventGeneration: eventId === null ? 0 : read(eventGenerationKey(ownerKey, eventId)),
  };
}

export function isMeetDataGenerationCurrent(stamp: MeetDataGeneration | null | undefined): boolean {
  if (!stamp) return false;
  const now = captureMeetDataGeneration(stamp.ownerKey, stamp.eventId ?? undefined);
  return (
    stamp.globalGeneration === now.globalGeneration &&
    stamp.ownerGeneration === now.ownerGeneration &&
    stamp.eventGeneration === now.eventGeneration
  );
}

/** Whether the member's place at the stamp's own event is as it was, whatever became of others. */
export const isMeetPlaceUnchanged = ({
  globalGeneration: asked,
  ownerKey,
  eventId,
  eventGeneration,
}: MeetDataGeneration) =>
  asked === globalGeneration &&
  eventGeneration === captureMeetDataGeneration(ownerKey, eventId ?? undefined).eventGeneration;

/** Makes every earlier stamp of the account stale, whichever event it was for. */
export function bumpMeetDataGeneration(owner: string | null | undefined, event?: number): void {
  const ownerKey = toAccountKey(owner);
  if (!ownerKey) return;
  raise(ownerKey);
  const eventId = toEventId(event);
  if (eventId !== null) raise(eventGenerationKey(ownerKey, eventId));
}

export function bumpAllMeetDataGenerations(): void {
  globalGeneration += 1;
  generations.clear();
}
