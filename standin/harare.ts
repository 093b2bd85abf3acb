import { normalizeStructuredLocation } from '../src/services/structuredLocation';
import { addMessage } from './conversations';
import { introduce } from './dailyRoutes';
import { CHATS, type Chat } from './harareChats';
import { plantMeetChat } from './harareMeetChat';
import { harareMeets } from './harareMeets';
import { PEOPLE, type Person, type PersonKey } from './harareMembers';
import { openThread } from './inboxRoutes';
import { emptyProfile, type Member, newMember } from './members';
import { PROFILE_OPTIONS } from './profileOptions';
import { addMatch } from './relations';
import { asStored } from './storedTexts';
import { createWorld, memberWithId, type World } from './world';

const MINUTE_MS = 60_000;
/**
 * In minutes, not milliseconds, because minutesAgo takes minutes: `2 * DAY` is 2880 minutes.
 */
const DAY = 24 * 60;

const minutesAgo = (minutes: number): string => new Date(Date.now() - minutes * MINUTE_MS).toISOString();

const KEYS = Object.keys(PEOPLE) as PersonKey[];
/**
 * Ids follow the order of PEOPLE, starting at 1. Putting somebody in the middle of that list
 * shifts the ids of all who come after, and with them their photo ids, songs and places on the
 * map.
 */
const idOfPerson = (key: PersonKey): number => KEYS.indexOf(key) + 1;

/** A member with a finished profile. */
export function seedMember(key: PersonKey, given: Partial<Member>): Member {
  const person: Person = PEOPLE[key];
  const id = idOfPerson(key);
  const location = normalizeStructuredLocation(PROFILE_OPTIONS.location_areas.find(({ city }) => city === person.city));
  // Values made from the id are the same at every start. Photo ids are `id * 10 + index`, so
  // member 3 owns 30, 31 and so on, and more than ten pictures would run into the next member's
  // ids. The shift from the town's centre works alike: member 2 moves 14 % 11 = 3, so 3 / 120 =
  // 0.025 degrees north, and 10 % 9 = 1, so 1 / 110 degrees west. `given` is spread last and wins
  // over everything set here.
  return newMember({
    id,
    verification: person.verified ? 'approved' : 'none',
    faceVerified: person.verified ?? false,
    lastActive: minutesAgo(person.seen),
    matchmaker: false,
    photos: Array.from({ length: person.pictures }, (_, index) => ({
      id: id * 10 + index,
      picture: `${key}-${index + 1}`,
      checkedAt: minutesAgo(DAY),
      replaces: null,
      replacement: null,
    })),
    // Every third person has no song.
    songs: { live: null, pending: null, tune: key === 'tendai' || id % 3 === 0 ? null : id, blockedMessage: null },
    profile: asStored({
      ...emptyProfile(),
      status: 'active',
      name: person.name,
      dob: person.born,
      gender: person.gender ?? 'Woman',
      height_cm: person.height,
      // Nobody lives at the very centre of town.
      location: location && {
        ...location,
        lat: location.lat + ((id * 7) % 11) / 120,
        lng: location.lng - ((id * 5) % 9) / 110,
      },
      university: person.school ?? null,
      intent: person.intent,
      bio: person.bio,
      interests: person.interests.split(', '),
      prompts: Object.entries(person.prompts).map(([question, answer]) => ({ question, answer })),
      relationship_type: 'Monogamy',
      ethnicity: ['African'],
      children: person.children ?? "Don't have children",
      family_plans: person.family ?? 'Want to start eventually',
      religion: person.religion ?? 'Christian',
      drinking: person.drinking ?? 'Sometimes',
      dating_preferences: person.wants ?? [person.gender === 'Man' ? 'Women' : 'Men'],
      hidden: person.hidden ?? [],
    }),
    ...given,
  });
}

const TENDAI = idOfPerson('tendai');

function plantChat(world: World, chat: Chat): void {
  const other = idOfPerson(chat.with);
  // The match is half an hour older than its first message.
  const match = addMatch(world, [TENDAI, other], { at: minutesAgo(chat.began + 30) });
  const lines = chat.lines.trim().split('\n');
  // Spreads the messages evenly, with the first at `began` and the last at `ended`. Chipo's chat
  // has 6 lines from 1500 to 42 minutes ago, so the step is 1458 / 5 = 291.6 minutes. The lower
  // bound of 1 keeps a chat with a single line from dividing by zero.
  const step = (chat.began - chat.ended) / Math.max(1, lines.length - 1);
  lines.forEach((line, index) => {
    // Counts from the end, whoever wrote the lines. An explicit `unread` goes before `waiting`,
    // which stands for one message. With neither, the count is 0 and every line is read.
    const isUnread = index >= lines.length - (chat.unread ?? (chat.waiting ? 1 : 0));
    const at = minutesAgo(chat.began - step * index);
    addMessage(world, match, {
      from: line.startsWith('>') ? TENDAI : other,
      body: line.slice(2),
      at,
      deliveredAt: at,
      readAt: isUnread ? null : at,
    });
  });
}

/** A reaction and an answer to an earlier message, as long conversations have them. */
function decorateFirstChat(world: World): void {
  // Relies on the first match being the chat that holds both lines. They are found by their
  // opening words, so if either line is reworded in the chats, the function returns quietly and
  // the reaction and the quoted answer are missing.
  const match = world.matches[0];
  const tree = match?.messages.find(({ body }) => body.startsWith('A library'));
  const answer = match?.messages.find(({ body }) => body.startsWith('I already like'));
  if (!match || !tree || !answer) return;
  tree.reactions.push({ by: match.members[1], emoji: '❤️' });
  tree.reactionsChangedAt = answer.at;
  answer.replyTo = { id: tree.id, sender_id: tree.from, body: tree.body };
}

const like = (world: World, from: PersonKey, to: PersonKey, minutes: number): void => {
  // Records a swipe and nothing more. Likes in both directions wouldn't become a match here; that
  // takes addMatch.
  world.swipes.push({
    id: world.nextId(),
    from: idOfPerson(from),
    to: idOfPerson(to),
    action: 'like',
    at: minutesAgo(minutes),
  });
};

function reachOut(world: World, from: PersonKey, to: PersonKey, minutes: number, message: string): void {
  // A reach-out counts as a like too, so both records are written, with the same age.
  like(world, from, to, minutes);
  const people = { from: idOfPerson(from), to: idOfPerson(to) };
  const state = { clientId: null, status: 'pending', matchId: null } as const;
  world.reachOuts.push({ id: world.nextId(), ...people, message, ...state, at: minutesAgo(minutes) });
}

function plantDaily(world: World): void {
  // The cast holds because the world has a member for each key of PEOPLE.
  const person = (key: PersonKey) => memberWithId(world, idOfPerson(key)) as Member;
  const tendai = person('tendai');
  tendai.daily = {
    enabled: true,
    quizVersion: '1',
    streak: 4,
    answers: {
      weekend: 'On a hike',
      talk: 'Talk at once',
      money: 'A good dinner',
      family: 'Once it is serious',
      evening: 'Live music',
    },
  };
  // The order of the two members gives the direction. Tendai comes first for these three, and
  // second for the requests below, which carry a message and the time it was sent.
  for (const key of ['ruvarashe', 'rutendo', 'mufaro'] as const) introduce(world, tendai, person(key));
  const requests = [
    { key: 'fadzai', minutes: 95, message: 'Your Sunday sounds like mine. Shall we compare gogos?' },
    { key: 'yemurai', minutes: 18.6 * 60, message: 'An architect! I build what you draw.' },
  ] as const;
  for (const { key, minutes, message } of requests) {
    introduce(world, person(key), tendai, { status: 'reached_out', message, reachedOutAt: minutesAgo(minutes) });
  }
}

function plantInbox(world: World): void {
  // Larger numbers are older, so a thread's messages count down: `6 * DAY`, then 90 minutes later
  // the reply, then 20 minutes after that the thanks.
  const say = (minutes: number, body: string, fromMember = false) => ({
    id: world.nextId(),
    fromMember,
    body,
    attachment: null,
    at: minutesAgo(minutes),
  });
  openThread(world, {
    owner: TENDAI,
    subject: 'Your profile photo was approved',
    messages: [
      say(6 * DAY, 'Hi, my new main photo still says that it is being checked. Is anything wrong with it?', true),
      say(6 * DAY - 90, 'Hi Tendai, all good: it was in the queue behind a busy weekend. It is approved now.'),
      say(6 * DAY - 110, 'Thank you, that was quick!', true),
    ],
  });
  openThread(world, {
    owner: TENDAI,
    subject: 'Meeting for the first time?',
    category: 'safety',
    repliesAllowed: false,
    unread: 1,
    messages: [
      say(
        200,
        'Choose a public place, tell a friend where you are going, and keep your own way home. You can leave at any time, and you never owe anybody an explanation.',
      ),
    ],
    actions: [
      { label: 'Open my matches', style: 'primary', destination: { open: 'matches' } },
      { label: 'Invite a friend', style: 'secondary', destination: { open: 'invite_friends' } },
    ],
  });
  openThread(world, {
    owner: TENDAI,
    subject: 'Welcome to Livoza',
    category: 'news',
    repliesAllowed: false,
    messages: [
      say(40 * DAY, 'Mauya! Good to have you here. A few honest photos and a line about your Sunday go a long way.'),
    ],
    actions: [{ label: 'Edit my profile', style: 'primary', destination: { open: 'edit_profile' } }],
  });
}

/** Forty members in and around Harare. Tendai, the first of them, has something on every screen. */
export function harareWorld(password: string): World {
  // An entry here replaces the default email instead of adding to it, so farai is given a user
  // name and no address.
  const accounts: Partial<Record<PersonKey, Partial<Member>>> = {
    farai: {
      username: 'farai_m',
      recovery: { contact: 'sekai@livoza.example', phrase: 'red bicycle' },
      faceVerified: true,
    },
  };
  const world = createWorld(
    KEYS.map((key) => seedMember(key, { password, ...(accounts[key] ?? { email: `${key}@livoza.example` }) })),
  );
  for (const chat of CHATS) plantChat(world, chat);
  // Must come after the chats, whose first match it decorates.
  decorateFirstChat(world);
  // Matched a moment ago: nobody has written yet.
  addMatch(world, [TENDAI, idOfPerson('kudzai')], { at: minutesAgo(12) });

  // From here on nobody is matched by these calls: the likes and reach-outs stay open, most of
  // them towards Tendai.
  like(world, 'sibongile', 'tendai', 5 * DAY);
  like(world, 'danai', 'tendai', 2 * DAY);
  like(world, 'makanaka', 'tendai', 700);
  reachOut(world, 'shamiso', 'tendai', 300, 'I sing, you play mbira. This is a band, we just don’t know it yet.');
  like(world, 'blessing', 'tendai', 90);
  like(world, 'zanele', 'tendai', 14);
  like(world, 'tendai', 'thandeka', 1600);
  reachOut(world, 'tendai', 'lindiwe', 400, 'Off the record: what is the best story you never printed?');
  like(world, 'tendai', 'munashe', 130);
  like(world, 'tinashe', 'rudo', 240);
  plantDaily(world);
  plantInbox(world);
  // The events have to be in the world before the group chat is planted, since plantMeetChat
  // searches them and throws when Tendai has no confirmed place.
  world.meets = harareMeets(idOfPerson);
  plantMeetChat(world, idOfPerson);
  return world;
}
