import { createStore, type StoreApi } from 'zustand/vanilla';
import { isRefusal } from '../../services/requests/apiErrors';
import { getErrorMessage } from '../../services/requests/errorText';
import { readServiceTime } from '../../services/serviceTime';
import { toAccountKey } from '../../services/session/authScope';
import { whileSameMember } from '../../services/session/sameMember';
import { tryAnew } from '../../services/tryAnew';
import { captureMeetDataGeneration, isMeetPlaceUnchanged, type MeetDataGeneration } from '../meetGenerations';
import { fetchMeetTicket, type MeetTicket } from '../meetsApi';
import { encodeQrCode } from './encodeQrCode';

/** The ticket with the rows of its code. */
export interface DrawnTicket extends MeetTicket {
  code: readonly string[];
}

interface MeetTicketState {
  ticket: DrawnTicket | null;
  /** Under way: a load that began by itself, or one that the member asked for. */
  loading: 'opening' | 'refreshing' | null;
  /** Why the last load failed. */
  problem: string | null;
}

interface MeetTicketPage {
  accountKey: string;
  eventId: number;
  state: StoreApi<MeetTicketState>;
  isSameMember: () => boolean;
  load: Promise<void> | null;
}

/**
 * Tickets seen since the app started, for the door where there is no network. A ticket is never written to the phone,
 * and one is gone with the member's sign-out, with a change of their place, or when the service refuses it.
 */
const seenTickets = new Map<string, { ticket: DrawnTicket; generation: MeetDataGeneration }>();

const ticketKey = ({ accountKey, eventId }: Pick<MeetTicketPage, 'accountKey' | 'eventId'>): string =>
  `${toAccountKey(accountKey)}:${eventId}`;

export function openMeetTicket(accountKey: string, eventId: number): MeetTicketPage {
  const seen = seenTickets.get(ticketKey({ accountKey, eventId }));
  const ticket = seen && isMeetPlaceUnchanged(seen.generation) ? seen.ticket : null;
  return {
    accountKey,
    eventId,
    state: createStore(() => ({ ticket, loading: 'opening', problem: null })),
    isSameMember: whileSameMember(),
    load: null,
  };
}

export const enterMeetTicket = (page: MeetTicketPage): Promise<void> => loadMeetTicket(page, 'opening');

/** The member asks for it, perhaps at the door. */
export const refreshMeetTicket = (page: MeetTicketPage): Promise<void> =>
  tryAnew({
    isRunning: page.load !== null,
    load: () => loadMeetTicket(page, 'refreshing'),
    hasFailed: () => page.state.getState().problem !== null,
  });

function loadMeetTicket(page: MeetTicketPage, loading: 'opening' | 'refreshing'): Promise<void> {
  page.state.setState({ loading, problem: null });
  page.load ??= runLoad(page).finally(() => {
    page.load = null;
  });
  return page.load;
}

async function runLoad(page: MeetTicketPage): Promise<void> {
  const generation = captureMeetDataGeneration(page.accountKey, page.eventId);
  const change = await fetchMeetTicket(page.eventId, page.accountKey)
    .then((ticket) => ({ ticket: { ...ticket, code: encodeQrCode(ticket.qr_payload) } }))
    .catch((error: unknown) => ({
      problem: getErrorMessage(error) || 'Could not open this ticket.',
      // Without an answer the ticket still holds; refused, it would be turned away at the door.
      ...(isRefusal(error) && { ticket: null }),
    }));
  if (!page.isSameMember()) return;
  // Also when the member has left meanwhile: they may come back to it at the door.
  if ('ticket' in change) {
    if (change.ticket) seenTickets.set(ticketKey(page), { ticket: change.ticket, generation });
    else seenTickets.delete(ticketKey(page));
  }
  page.state.setState({ ...change, loading: null });
}

/** Valid until Jan 3, 9:30 PM */
export function ticketExpiryLabel(expiresAt: string | null | undefined): string {
  const end = readServiceTime(expiresAt);
  if (!end) return 'Valid for this event';
  const time = { month: 'short', day: 'numeric', hour: 'numeric', minute: '2-digit' } as const;
  return `Valid until ${end.toLocaleString(undefined, time)}`;
}
