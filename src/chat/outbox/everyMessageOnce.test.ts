import { keyValueStore } from '../../device/keyValueStore';
import { startPhoneWith } from '../../device/scriptedDatabase.web';
import { openDatabase } from '../../device/sqlite';
import type { Database } from '../../device/sqliteTypes';
import { type AskedCall, makeSession, makeToken, playService, reply } from '../../services/requests/scriptedService';
import { saveSession } from '../../services/session/sessionStore';
import type { WsEvent } from '../../services/webSocketRules';

/**
 * A phone with a bad network, a bad disk and an impatient owner. Each life of the app is a fresh copy of its modules on
 * the same disk; a killed one neither writes nor hears anything any more.
 */
const MESSAGES = 250;
const CHATS = [11, 12, 13];

/** Numbers between 0 and 1, the same ones in each run. */
function dice(seed: number): () => number {
  let state = seed;
  return () => {
    state = (state * 48_271) % 2_147_483_647;
    return state / 2_147_483_647;
  };
}

const roll = dice(20_260_301);
const happens = (share: number) => roll() < share;
const oneOf = <Value>(values: readonly Value[]) => values[Math.floor(roll() * values.length)] as Value;

const disk = { hasRefused: false, takesRows: true, takesTexts: true, givesTexts: true };
let isOnline = true;
let isCalm = false;

interface Life {
  isOver: boolean;
  hear: (frame: WsEvent) => void;
  app: ReturnType<typeof loadApp>;
}

jest.setTimeout(120_000);

const loadApp = () => ({
  engine: require('../conversation/chatEngine') as typeof import('../conversation/chatEngine'),
  conversations: require('../conversation/conversations') as typeof import('../conversation/conversations'),
  flush: require('./outboxFlush') as typeof import('./outboxFlush'),
  openChat: require('../conversation/openChat') as typeof import('../conversation/openChat'),
  session: require('../../services/session/sessionStore') as typeof import('../../services/session/sessionStore'),
  store: require('../conversation/messagesStore') as typeof import('../conversation/messagesStore'),
  outbox: require('./outboxStore') as typeof import('./outboxStore'),
});

const never = () => new Promise<never>(() => {});

function startApp(): Life {
  const life = { isOver: false, hear: () => {} } as unknown as Life;
  const databases = new Map<string, Database>();
  const guarded = (database: Database): Database => {
    const write =
      <Values extends unknown[], Result>(work: (...values: Values) => Result) =>
      (...values: Values): Result => {
        if (!life.isOver && disk.takesRows) return work(...values);
        disk.hasRefused = true;
        throw new Error('The disk is full.');
      };
    return { ...database, run: write(database.run), runMany: write(database.runMany) };
  };
  const asked = async <Result>(works: boolean, work: () => Promise<Result>): Promise<Result> => {
    if (life.isOver) return never();
    if (!works) throw new Error('The disk does not answer.');
    return work();
  };
  jest.doMock('../../device/sqlite', () => ({
    openDatabase(fileName: string) {
      const database = databases.get(fileName) ?? guarded(openDatabase(fileName));
      databases.set(fileName, database);
      return database;
    },
  }));
  jest.doMock('../../device/keyValueStore', () => ({
    keyValueStore: {
      getItem: (key: string) => asked(disk.givesTexts, () => keyValueStore.getItem(key)),
      setItem: (key: string, text: string) => asked(disk.takesTexts, () => keyValueStore.setItem(key, text)),
      removeItem: (key: string) => asked(disk.takesTexts, () => keyValueStore.removeItem(key)),
      getAllKeys: () => asked(disk.givesTexts, () => keyValueStore.getAllKeys()),
    },
  }));
  jest.doMock('../../media/chatImageUpload', () => ({
    async uploadChatImage(uri: string) {
      await new Promise((resolve) => setTimeout(resolve, roll() * 5000));
      if (life.isOver) return never();
      if (isOffDuty(uri)) throw new TypeError('Network request failed');
      return { kind: 'session', uploadId: 7, uploadUrl: 'https://up.example' };
    },
    getChatImageUploadResumeInfo: () => null,
  }));
  jest.doMock('../../services/webSocket', () => ({
    addWsHandler(handler: Life['hear']) {
      life.hear = handler;
    },
  }));
  jest.isolateModules(() => {
    life.app = loadApp();
  });
  return life;
}

interface Arrived {
  id: number;
  client_id: string;
  body: string;
  created_at: string;
}

/** Knows a repeated message by its client id, like the real one. */
class Service {
  readonly arrived = new Map<number, Arrived[]>(CHATS.map((matchId) => [matchId, []]));
  private count = 0;

  constructor(private readonly echo: (matchId: number, message: Arrived) => void) {}

  take(matchId: number, sent: { client_id: string; body: string }): Arrived {
    const messages = this.arrived.get(matchId) ?? [];
    const known = messages.find(({ client_id }) => client_id === sent.client_id);
    if (known) return known;
    this.count += 1;
    const created_at = new Date(Date.UTC(2026, 2, 1) + this.count * 1000).toISOString();
    const message = { ...sent, id: this.count, created_at };
    messages.push(message);
    this.echo(matchId, message);
    return message;
  }
}

const isPhotoFile = (body: string) => body.startsWith('file:');
const textsFirst = (bodies: readonly string[]) => [
  ...bodies.filter((body) => !isPhotoFile(body)),
  ...bodies.filter(isPhotoFile),
];

const failures = new Map<string, number>();

/** Fails at times, but not five times for one message: the phone would rightly give it up. */
function isOffDuty(name: string): boolean {
  const count = failures.get(name) ?? 0;
  if (isCalm || count === 4 || !happens(0.1)) return false;
  failures.set(name, count + 1);
  return true;
}

test('of everything that is written nothing is lost, doubled or out of order', async () => {
  await startPhoneWith();
  jest.useFakeTimers({ now: new Date('2026-03-01T10:00:00Z') });
  jest.spyOn(navigator, 'onLine', 'get').mockImplementation(() => isOnline);
  const pass = (milliseconds: number) => jest.advanceTimersByTimeAsync(milliseconds);

  let life!: Life;
  const service = new Service((match_id, { id, ...message }) => {
    if (happens(0.5)) life.hear({ ...message, type: 'message_sent', match_id, message_id: id } as WsEvent);
  });
  const answer = async ({ path, method, body }: AskedCall): Promise<Response> => {
    const asking = life;
    const matchId = Number(path.split(/[/?]/)[2]);
    if (method !== 'POST') return reply(200, (service.arrived.get(matchId) ?? []).map(fromMe).slice(-200));
    const sent = JSON.parse(String(body));
    const fail = () => {
      if (asking.isOver) return never();
      throw new TypeError('Network request failed');
    };
    await new Promise((resolve) => setTimeout(resolve, !isCalm && happens(0.05) ? 50_000 : roll() * 1500));
    if (!isOnline || (!isCalm && happens(0.2))) return fail();
    if (isOffDuty(sent.client_id)) {
      return sent.image_upload_id ? reply(400, { detail: 'Image upload session expired' }) : reply(503);
    }
    const message = service.take(matchId, sent);
    if (!isCalm && happens(0.2)) return fail();
    return asking.isOver ? never() : reply(200, fromMe(message));
  };
  const fromMe = (message: Arrived) => ({ ...message, sender_id: 1 });
  playService(answer);

  const begin = async () => {
    life = startApp();
    const { engine, flush, session } = life.app;
    await session.getSession();
    flush.startChatOutboxBackgroundFlush();
    const flushOnFrame = life.hear;
    life.hear = (frame) => {
      if (life.isOver) return;
      engine.ingestChatSocketEvent(frame);
      flushOnFrame(frame);
    };
    closeChat = () => {};
    opened = 0;
  };
  let closeChat = () => {};
  let opened = 0;
  /** Whoever sees a failed message taps on it before writing more; it is seen once the disk gives the queue. */
  const open = async (matchId: number) => {
    if (opened === matchId) return;
    closeChat();
    closeChat = life.app.openChat.openChat(matchId);
    opened = matchId;
    await pass(2500);
    if (!disk.givesTexts) {
      disk.givesTexts = true;
      await pass(2500);
    }
    for (const { failed, queued, client_id } of life.app.conversations.getHeldMessages(matchId) ?? []) {
      if (failed && !queued && client_id) void life.app.openChat.retryOwnMessage(matchId, client_id);
    }
  };
  const mendDisk = () => Object.assign(disk, { takesRows: true, takesTexts: true, givesTexts: true });
  const switchNetwork = (online: boolean) => {
    isOnline = online;
    window.dispatchEvent(new Event(online ? 'online' : 'offline'));
  };

  await saveSession(makeSession('rudo', makeToken(40_000_000)));
  await begin();

  const written = new Map<number, string[]>(CHATS.map((matchId) => [matchId, []]));
  for (let count = 1; count <= MESSAGES; count += 1) {
    if (happens(0.3)) await open(oneOf(CHATS));
    if (opened === 0) await open(oneOf(CHATS));
    const isPhoto = happens(0.1);
    const body = isPhoto ? `file:///${count}.jpg` : `m${count}`;
    written.get(opened)?.push(body);
    void life.app.openChat.sendOwnMessage(opened, { body, message_type: isPhoto ? 'image' : 'text' });
    if (happens(0.6)) await pass(roll() * (happens(0.2) ? 30_000 : 2000));

    if (happens(0.1)) switchNetwork(!isOnline);
    if (happens(0.1)) life.hear({ type: 'ws_open' } as WsEvent);
    if (happens(0.1)) jest.setSystemTime(Date.now() + (roll() - 0.5) * 600_000);
    if (happens(0.1)) {
      Object.assign(disk, { takesRows: happens(0.3), takesTexts: happens(0.3), givesTexts: happens(0.5) });
    } else if (happens(0.3)) mendDisk();
    if (happens(0.04)) {
      // What a full disk never took can't outlive the app.
      if (disk.hasRefused) {
        mendDisk();
        await pass(2000);
        disk.hasRefused = false;
      }
      life.isOver = true;
      // This also sets the clock back to where it began, as on a phone that forgets the time.
      jest.clearAllTimers();
      await begin();
    }
  }

  isCalm = true;
  mendDisk();
  switchNetwork(false);
  switchNetwork(true);
  for (const matchId of CHATS) {
    await open(matchId);
    await pass(120_000);
  }
  for (const matchId of CHATS) {
    const arrived = service.arrived.get(matchId)?.map(({ body }) => body) ?? [];
    // A text may overtake a photo that is still being uploaded, but no other text.
    expect(textsFirst(arrived)).toEqual(textsFirst(written.get(matchId) ?? []));
    const stored = life.app.store.loadMessages(matchId, MESSAGES);
    expect(stored.map(({ body }) => body)).toEqual(arrived);
    expect(stored.filter(({ id }) => id < 0)).toEqual([]);
    expect(await life.app.outbox.loadQueuedChatMessages(matchId)).toEqual([]);
  }
  jest.useRealTimers();
});
