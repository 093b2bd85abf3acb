import type { WebSocket } from 'ws';
import type { PaymentMethod } from '../src/meets/checkout/payment';
import type { HostedMeetup } from '../src/meets/hosting/meetupsApi';
import type { LabsQuestionSet } from '../src/prompts/labsApi';
import type { ReplyPreview } from '../src/services/api/messagesApi';
import type { ArrangedDate } from './dateStages';
import type { Member } from './members';
import { createTokens, type Tokens } from './tokens';

export interface Swipe {
  id: number;
  from: number;
  to: number;
  action: 'like' | 'pass';
  at: string;
}

/** One opening message before a match. */
export interface ReachOut {
  id: number;
  from: number;
  to: number;
  message: string;
  clientId: string | null;
  status: 'pending' | 'accepted' | 'declined';
  matchId: number | null;
  at: string;
}

export interface Match {
  id: number;
  members: readonly [number, number];
  at: string;
  /** Raised by whatever changes the match in a list: a message, a read mark. */
  changedAt: string;
  endedAt: string | null;
  introductionId: number | null;
  /** Oldest first. */
  messages: Message[];
}

export interface Message {
  id: number;
  from: number;
  clientId: string | null;
  body: string;
  type: string;
  width: number | null;
  height: number | null;
  replyTo: ReplyPreview | null;
  reactions: { by: number; emoji: string }[];
  reactionsChangedAt: string | null;
  deliveredAt: string | null;
  readAt: string | null;
  at: string;
  /** Members who deleted it for themselves. */
  hiddenFor: number[];
}

/** A person picked for a member by Daily. */
export interface Introduction {
  id: number;
  to: number;
  person: number;
  status: 'pending' | 'reached_out' | 'closed';
  message: string;
  score: number;
  reasons: string[];
  expiresAt: string;
  reachedOutAt: string | null;
  matchId: number | null;
}

/** A conversation with the service itself, or something that it tells everybody. */
export interface Thread {
  id: number;
  owner: number;
  subject: string;
  category: string;
  closed: boolean;
  repliesAllowed: boolean;
  unread: number;
  messages: ThreadMessage[];
  actions: { label: string; style: 'primary' | 'secondary'; destination: Record<string, unknown> }[];
}

export interface ThreadMessage {
  id: number;
  fromMember: boolean;
  body: string;
  attachment: string | null;
  at: string;
}

/** An event of the service, or a meetup that a member hosts. */
export interface Meet {
  id: number;
  /** Null: the service's own. */
  host: number | null;
  /** Of a member's meetup; the service's own events are live from the start. */
  state: HostedMeetup['state'];
  reason: string | null;
  title: string;
  description: string;
  city: string;
  /** Told to everybody. */
  area: string | null;
  /** Told to those who have a place. */
  venue: string;
  address: string | null;
  startsAt: string;
  endsAt: string | null;
  /** Of its picture; null without one. */
  cover: string | null;
  priceCents: number;
  capacity: number;
  places: Place[];
  /** Oldest first. */
  messages: MeetMessage[];
}

/** What a member has at an event. */
export interface Place {
  member: number;
  status:
    | 'confirmed'
    | 'checked_in'
    | 'payment_pending'
    | 'waitlisted'
    | 'cancelled'
    | 'expired'
    | 'payment_failed'
    | 'refund_required'
    | 'refunded';
}

export interface MeetMessage {
  id: number;
  from: number;
  clientId: string;
  body: string;
  at: string;
}

/** One ticket's payment. The phone's token names it: whatever comes with the same token is the same payment. */
export interface TicketPayment {
  /** Null for one that was begun elsewhere. */
  token: string | null;
  reference: string;
  member: number;
  meet: number;
  method: PaymentMethod;
  /** "heard": written down, but the gateway hasn't been asked. */
  status: 'heard' | 'open' | 'paid' | 'paid_without_ticket' | 'ended';
  /** How often the service has asked the gateway about it. */
  looks: number;
}

/** A time at which a member would go on a date. */
export interface FreeTime {
  id: number;
  member: number;
  at: string;
  city: string;
}

/** The service asks a member about a time, and whom of these people they would like to meet then. */
export interface OpenDateAsk extends FreeTime {
  people: readonly number[];
  isOpen: boolean;
}

export interface DatesDesk {
  dates: ArrangedDate[];
  freeTimes: FreeTime[];
  weekly: FreeTime[];
  asks: OpenDateAsk[];
  /** Members who open the app are invited to pick a time. */
  invites: boolean;
}

/** What the service wants to ask members now, and what they said. */
interface Questions {
  set: LabsQuestionSet | null;
  answers: { member: number; answers: unknown }[];
  /** Members are asked whether they like the app. */
  rating: boolean;
  ratings: { id: number; member: number; trigger: string; answers: { answer: string; feedback: string | null }[] }[];
}

/** What becomes of payments, until a test says otherwise; what is about a start happens once. */
export type PaymentScenario =
  | 'paid'
  | 'declined'
  | 'paid_without_ticket'
  | 'price_changed'
  | 'answer_lost'
  | 'known_by_reference'
  /** The member never answers the prompt. */
  | 'held';

/** A file that is on its way to its own signed address. */
export interface Upload {
  id: number;
  owner: number;
  kind: 'photo' | 'chat' | 'song';
  mimeType: string;
  signature: string;
  /** Under this name the sent file lies among the pictures. */
  picture: string | null;
  /** Of a song. */
  fileName?: string | null;
  arrivedAt?: number;
}

export interface Job {
  id: number;
  /** Only who holds it may ask for the job. */
  token: string;
  readyAt: number;
  /** What the check says once it is done; a refusal makes the job fail. */
  finish(): Record<string, unknown>;
}

/** How the checks end that take a while; "held" ones go on until a test says otherwise. */
export interface Checks {
  selfie: 'approved' | 'pending' | 'failed' | 'held';
  /** What a member is told whose selfie failed. */
  selfieError: string;
  photo: 'approved' | 'in_review' | 'not_used' | 'held';
  /** "unread" and "unreadable" are about the file, before a minute can be chosen. */
  song: 'approved' | 'rejected' | 'held' | 'unread' | 'unreadable';
}

/** An answer that a test asked for in place of the real one. */
export interface Fault {
  /** The start of the paths that it meets. */
  path: string;
  method?: string;
  times: number;
  delayMs?: number;
  /** The answer is held back as long. */
  until?: Promise<void>;
  /** The connection breaks without an answer. */
  cut?: boolean;
  status?: number;
  headers?: Record<string, string>;
  body?: unknown;
}

/** Everything that the service remembers; gone when it stops. */
export interface World {
  /** Where the service is reached; known once it listens. */
  origin: string;
  members: Member[];
  tokens: Tokens;
  faults: Fault[];
  checks: Checks;
  swipes: Swipe[];
  reachOuts: ReachOut[];
  matches: Match[];
  introductions: Introduction[];
  blocks: { from: number; to: number }[];
  /** A concern may be about nobody in particular. */
  reports: { from: number; to: number | null; reason: string; details: string }[];
  threads: Thread[];
  questions: Questions;
  meets: Meet[];
  ticketPayments: TicketPayment[];
  paymentScenario: PaymentScenario;
  /** Null where the service arranges no dates. */
  dates: DatesDesk | null;
  /** Stickers that members made of their own pictures. */
  stickers: { id: number; owner: number; offerStatus: 'offered' | null }[];
  jobs: Job[];
  /** The member of each selfie that was accepted in place of a password; good for one new one. */
  recoveryTokens: Map<string, number>;
  uploads: Upload[];
  /** Pictures that members sent, by name. */
  pictures: Map<string, { mimeType: string; bytes: Buffer }>;
  sockets: Map<number, Set<WebSocket>>;
  /** One count for all records: ids grow with time. */
  nextId(): number;
}

const FIRST_RECORD_ID = 10_001;

export function createWorld(members: Member[]): World {
  let nextId = FIRST_RECORD_ID;
  return {
    origin: 'https://localhost',
    members,
    tokens: createTokens(),
    faults: [],
    checks: {
      selfie: 'approved',
      selfieError: 'No face detected. Please retake your selfie.',
      photo: 'approved',
      song: 'approved',
    },
    swipes: [],
    reachOuts: [],
    matches: [],
    introductions: [],
    blocks: [],
    reports: [],
    threads: [],
    questions: { set: null, answers: [], rating: false, ratings: [] },
    meets: [],
    ticketPayments: [],
    paymentScenario: 'paid',
    dates: null,
    stickers: [],
    jobs: [],
    recoveryTokens: new Map(),
    uploads: [],
    pictures: new Map(),
    sockets: new Map(),
    nextId: () => nextId++,
  };
}

export const timeNow = (): string => new Date().toISOString();

export const memberWithId = (world: World, id: number): Member | undefined =>
  world.members.find((member) => member.id === id);
