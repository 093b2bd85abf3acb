import { isJsonRecord } from '../jsonRecord';
import { ApiError } from '../requests/apiErrors';
import { askForOwner, type OwnerCall } from '../requests/ownerCalls';
import { anything, recordOrEmpty, textOrEmpty } from '../requests/replyShapes';
import {
  type DateInviteOptions,
  type DateSlot,
  type DateSlotsState,
  type DateTimeOption,
  dateAskLookup,
  dateAskResult,
  dateInviteOptions,
  dateSlot,
  dateSlotsState,
  type PlaceChoice,
} from './dateRecords';

/** The service refused a call about dates. The message can be shown as it stands. */
export class DateSlotApiError extends ApiError {
  override readonly name = 'DateSlotApiError';
  /** "verify": the profile must be verified first. */
  readonly code: string | null;

  constructor(message: string, status: number, code: string | null) {
    super(message, status);
    this.code = code;
  }
}

function toDateError(status: number, body: unknown, fallback: string): DateSlotApiError {
  const { detail } = recordOrEmpty(body);
  const { message, code } = recordOrEmpty(detail);
  const words = textOrEmpty(message).trim() || textOrEmpty(detail).trim() || fallback;
  return new DateSlotApiError(words, status, textOrEmpty(code) || null);
}

const ask = <Reply>(path: string, call: OwnerCall<Reply>): Promise<Reply> =>
  askForOwner(`/dates${path}`, call, toDateError);

/** How often the member has done something about their dates. */
let changes = 0;

/** Tells later whether the member has done anything about their dates since: an answer from before may lack it. */
export function whileDatesUnchanged(): () => boolean {
  const before = changes;
  return () => changes === before;
}

const change = <Reply>(path: string, call: OwnerCall<Reply>): Promise<Reply> =>
  ask(path, call).finally(() => {
    // Also after a failure: only the answer may have been lost.
    changes += 1;
  });

const NOT_SAVED = "That didn't save. Try again.";
const ANSWER_NOT_SAVED = "Your answer didn't save. Try again.";
const NOT_SHARED = "Your number didn't share. Try again.";
const STILL_SHARED = 'Your number is still shared. Try again.';
const NOT_LOADING = "Dates aren't loading. Try again.";

const placeBody = (place: PlaceChoice | null) => ({
  place_id: place?.placeId ?? null,
  place_text: place && place.placeId === null ? place.text.trim() : null,
});

/** A service without dates answers as if they were off. */
export const fetchDateSlots = (owner: string): Promise<DateSlotsState> =>
  ask('', { owner, fallback: NOT_LOADING, read: dateSlotsState }).catch((error: unknown) => {
    const off = error instanceof DateSlotApiError && error.status === 404 && dateSlotsState({});
    if (off) return off;
    throw error;
  });

export const fetchDateAsk = (askId: number, owner: string) =>
  ask(`/asks/${askId}`, { owner, fallback: NOT_LOADING, read: dateAskLookup });

/** `entryId` is the entry of the person who was picked, if one was. */
export const answerDateAsk = (askId: number, yes: boolean, owner: string, entryId: number | null = null) =>
  change(`/asks/${askId}`, {
    owner,
    method: 'POST',
    body: { yes, entry_id: entryId ?? undefined },
    fallback: NOT_SAVED,
    read: dateAskResult,
  });

export async function pickDateTime(city: string, time: DateTimeOption, owner: string, weekly = false): Promise<void> {
  const body = { city, slot_at: time.at, weekly };
  const fallback = "That time didn't save. Try again.";
  await change('/entries', { owner, method: 'POST', body, fallback, read: (reply) => anything(reply) ?? null });
}

export const leaveDateTime = (entryId: number, owner: string): Promise<DateSlotsState> =>
  change(`/entries/${entryId}`, { owner, method: 'DELETE', fallback: NOT_SAVED, read: dateSlotsState });

export const stopWeeklyDateTime = (weeklyId: number, owner: string): Promise<DateSlotsState> =>
  change(`/weekly/${weeklyId}`, { owner, method: 'DELETE', fallback: NOT_SAVED, read: dateSlotsState });

export const fetchDateSlot = (dateId: number, owner: string): Promise<DateSlot> =>
  ask(`/${dateId}`, { owner, fallback: "This date isn't loading. Try again.", read: dateSlot });

/** Each answer is the date as it stands now. */
const act = (dateId: number, action: string, owner: string, fallback: string, body?: object): Promise<DateSlot> =>
  change(`/${dateId}/${action}`, { owner, method: 'POST', body, fallback, read: dateSlot });

export const answerDateSlot = (
  dateId: number,
  yes: boolean,
  place: PlaceChoice | null,
  owner: string,
): Promise<DateSlot> => act(dateId, 'answer', owner, ANSWER_NOT_SAVED, { yes, ...placeBody(place) });

/** The place that was picked first stays, or the other's suggestion is taken. */
export const chooseDateSlotPlace = (dateId: number, keep: boolean, owner: string): Promise<DateSlot> =>
  act(dateId, 'place', owner, ANSWER_NOT_SAVED, { keep });

export const confirmDateSlot = (dateId: number, owner: string): Promise<DateSlot> =>
  act(dateId, 'coming', owner, NOT_SAVED);

export const sayHereDateSlot = (dateId: number, owner: string): Promise<DateSlot> =>
  act(dateId, 'here', owner, "That didn't send. Try again.");

/** Null stops sharing. */
export const shareDateSlotPhone = (dateId: number, phone: string | null, owner: string): Promise<DateSlot> =>
  act(dateId, 'phone', owner, phone === null ? STILL_SHARED : NOT_SHARED, { phone });

export const cancelDateSlot = (dateId: number, owner: string): Promise<DateSlot> =>
  act(dateId, 'cancel', owner, "The date wasn't cancelled. Try again.");

export type DateFeedback = 'met' | 'they_did_not_come' | 'i_did_not_go';

export const sendDateSlotFeedback = (dateId: number, kind: DateFeedback, owner: string): Promise<DateSlot> =>
  act(dateId, 'feedback', owner, ANSWER_NOT_SAVED, { kind });

export const seeAgainDateSlot = (dateId: number, yes: boolean, owner: string): Promise<DateSlot> =>
  act(dateId, 'again', owner, ANSWER_NOT_SAVED, { yes });

/** Gives the new date. */
export const planSecondDate = (
  dateId: number,
  time: DateTimeOption,
  place: PlaceChoice,
  owner: string,
): Promise<DateSlot> => act(dateId, 'plan', owner, NOT_SAVED, { slot_at: time.at, ...placeBody(place) });

/** A failure means no. */
export const fetchDateInviteOptions = (userId: number, owner: string): Promise<DateInviteOptions | null> =>
  ask(`/invite/${userId}`, { owner, fallback: '', read: dateInviteOptions }).then(
    (options) => (options.available ? options : null),
    () => null,
  );

export const sendDateInvite = (
  userId: number,
  time: DateTimeOption,
  city: string,
  place: PlaceChoice,
  owner: string,
): Promise<DateSlot> =>
  change('/invite', {
    owner,
    method: 'POST',
    body: { user_id: userId, slot_at: time.at, city, ...placeBody(place) },
    fallback: "Your ask didn't send. Try again.",
    read: dateSlot,
  });

export interface DatesPopupAnswer {
  show: boolean;
  /** The member can go to the times at once. */
  canPick: boolean;
  city: string | null;
}

/** Null when the service has nothing to say. */
export const fetchDatesPopup = (): Promise<DatesPopupAnswer | null> =>
  ask('/popup?source=app', {
    owner: '',
    fallback: '',
    read: (reply) =>
      isJsonRecord(reply)
        ? { show: reply.show === true, canPick: reply.can_pick === true, city: textOrEmpty(reply.city) || null }
        : undefined,
  }).catch(() => null);

/** Never rejects. */
export const markDatesPopupShown = (): Promise<unknown> =>
  ask('/popup/seen?source=app', { owner: '', method: 'POST', fallback: '', read: anything }).catch(() => {});
