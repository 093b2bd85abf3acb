import { createStore, type StoreApi } from 'zustand/vanilla';
import { isRefusal } from '../../services/requests/apiErrors';
import { readServiceTime } from '../../services/serviceTime';
import { toAccountKey } from '../../services/session/authScope';
import { whileSameMember } from '../../services/session/sameMember';
import type { LoadedScreen, LoadState } from '../../services/sharedLoad';
import { captureMeetDataGeneration, isMeetPlaceUnchanged, type MeetDataGeneration } from '../meetGenerations';
import { fetchMeetTicket, type MeetTicket } from '../meetsApi';
import { encodeQrCode } from './encodeQrCode';

/** The ticket with the rows of its code. */
export interface DrawnTicket extends MeetTicket {
  code: readonly string[];
}

interface MeetTicketState extends LoadState {
  ticket: DrawnTicket | null;
}

interface MeetTicketPage extends LoadedScreen {
  accountKey: string;
  eventId: number;
  state: StoreApi<MeetTicketState>;
  isSameMember: () => boolean;
}

interface SeenTicket {
  ticket: DrawnTicket;
  generation: MeetDataGeneration;
}

/**
 * Tickets seen since the app started, for the door where there is no network. A ticket is never written to the phone,
 * and one is gone with the member's sign-out, with a change of their place, or when the service refuses it.
 */
const seenTickets = new Map<string, SeenTicket>();

const ticketKey = ({ accountKey, eventId }: Pick<MeetTicketPage, 'accountKey' | 'eventId'>): string =>
  `${toAccountKey(accountKey)}:${eventId}`;

export function openMeetTicket(accountKey: string, eventId: number): MeetTicketPage {
  const seen = seenTickets.get(ticketKey({ accountKey, eventId }));
  const ticket = seen && isMeetPlaceUnchanged(seen.generation) ? seen.ticket : null;
  const page: MeetTicketPage = {
    accountKey,
    eventId,
    state: createStore(() => ({ ticket, isRefreshing: false, problem: null })),
    memory: { load: null },
    isSameMember: whileSameMember(),
    ask: () => askForTicket(page),
    failure: 'Could not open this ticket.',
  };
  return page;
}

async function askForTicket(page: MeetTicketPage): Promise<void> {
  page.state.setState({ problem: null });
  const generation = captureMeetDataGeneration(page.accountKey, page.eventId);
  try {
    const ticket = await fetchMeetTicket(page.eventId, page.accountKey);
    hold(page, { ticket: { ...ticket, code: encodeQrCode(ticket.qr_payload) }, generation });
  } catch (error) {
    // Without an answer the ticket still holds; refused, it would be turned away at the door.
    if (isRefusal(error)) hold(page, null);
    throw error;
  }
}

/** Also when the member has left meanwhile: they may come back to it at the door. */
function hold(page: MeetTicketPage, seen: SeenTicket | null): void {
  if (!page.isSameMember()) return;
  if (seen) seenTickets.set(ticketKey(page), seen);
  else seenTickets.delete(ticketKey(page));
  page.state.setState({ ticket: seen?.ticket ?? null });
}

/** Valid until Jan 3, 9:30 PM */
export function ticketExpiryLabel(expiresAt: string | null | undefined): string {
  const end = readServiceTime(expiresAt);
  if (!end) return 'Valid for this event';
  const time = { month: 'short', day: 'numeric', hour: 'numeric', minute: '2-digit' } as const;
  return `Valid until ${end.toLocaleString(undefined, time)}`;
}
