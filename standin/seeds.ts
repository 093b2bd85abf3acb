/*
 * Builds the named worlds the service can start from, each with its own situation to show. Every
 * entry in `seeds` is a function, so a world is built only when it is planted, with times relative
 * to that moment where they matter. The member builders share one password, and the names of the
 * seeds are derived from the table itself.
 */
import { arrangeDate } from './dateRoutes';
import { timeAhead } from './dateTimes';
import { harareWorld, seedMember } from './harare';
import { PEOPLE, type PersonKey } from './harareMembers';
import { type Member, newMember } from './members';
import { addMatch } from './relations';
import { createWorld, type World } from './world';

export const SEED_PASSWORD = 'Sunrise-2026';

const CROWD_MATCHES = 2000;
const CROWD_LIKES = 500;

/** One account before each gate of the app; the address or user name says which. */
function gatesWorld(): World {
  // `given` is spread last, so it can override any of the defaults, the address included.
  const account = (id: number, name: string, given: Partial<Member>): Member =>
    newMember({ id, email: `${name}@livoza.example`, password: SEED_PASSWORD, ...given });
  // Starts from one of the PEOPLE, where `account` starts from a bare new member.
  const finished = (id: number, key: PersonKey, name: string, given: Partial<Member>): Member =>
    seedMember(key, { id, email: `${name}@livoza.example`, password: SEED_PASSWORD, ...given });
  return createWorld([
    account(1, 'unverified', { emailVerified: false, accountVerified: false }),
    newMember({
      id: 2,
      username: 'no_recovery',
      password: SEED_PASSWORD,
      emailVerified: false,
      requiresProfileVerification: true,
      profileVerificationPrechecked: false,
      recoverySetupCompleted: false,
    }),
    account(3, 'selfie', { requiresProfileVerification: true, profileVerificationPrechecked: false }),
    account(4, 'newcomer', {}),
    finished(5, 'simba', 'suspended', { status: 'suspended', statusReason: 'Several members reported your messages.' }),
    finished(6, 'ngoni', 'banned', { status: 'banned', statusReason: 'Selling tickets in private messages.' }),
    finished(7, 'rudo', 'ready', {}),
  ]);
}

/** One member with more of everything than a list can show at once. */
function crowdWorld(): World {
  const keys = Object.keys(PEOPLE) as PersonKey[];
  const tendai = seedMember('tendai', { email: 'tendai@livoza.example', password: SEED_PASSWORD });
  const world = createWorld([tendai]);
  // Ids 2 to 2001 become matches and 2002 to 2501 become likes, 2500 members besides Tendai.
  for (let id = 2; id <= 1 + CROWD_MATCHES + CROWD_LIKES; id += 1) {
    // The index runs from 1 to the last key and then starts over, so the first key is never taken.
    // With five keys, id 4 gives index 1 and id 7 gives index 4.
    const member = seedMember(keys[1 + (id % (keys.length - 1))] ?? 'rudo', {
      id,
      email: `member${id}@livoza.example`,
    });
    // The same few people repeat, so the id is added to tell them apart.
    member.profile.name = `${member.profile.name} ${id}`;
    world.members.push(member);
    // Each id lies one minute further back than the one before, which gives every match and like
    // its own time: id 2 is two minutes old, id 2001 more than 33 hours.
    const at = new Date(Date.now() - id * 60_000).toISOString();
    if (id <= 1 + CROWD_MATCHES) addMatch(world, [tendai.id, id], { at });
    else world.swipes.push({ id: world.nextId(), from: id, to: tendai.id, action: 'like', at });
  }
  return world;
}

/** Harare, where the service also arranges dates. Tendai has one ahead of him, and one behind him. */
function datesWorld(): World {
  const world = harareWorld(SEED_PASSWORD);
  world.dates = { dates: [], freeTimes: [], weekly: [], asks: [], invites: false };
  // Ids come out in the order of the names, which the cast relies on. A name that is not found
  // becomes 0 instead of failing here.
  const [tendai, rudo, chipo] = ['Tendai', 'Rudo', 'Chipo'].map(
    (name) => world.members.find(({ profile }) => profile.name === name)?.id ?? 0,
  ) as [number, number, number];
  arrangeDate(world, [tendai, rudo], { phase: 'agreed' });
  arrangeDate(world, [chipo, tendai], { phase: 'past', at: timeAhead(-1, 18) });
  return world;
}

/**
 * `satisfies` checks that each entry builds a World while keeping the exact keys, so SeedName is a
 * union of these names and not just a string.
 */
const seeds = {
  /** Members in and around Harare who know each other; the world that `npm start` shows. */
  harare: () => harareWorld(SEED_PASSWORD),
  dates: datesWorld,
  gates: gatesWorld,
  crowd: crowdWorld,
  /** Nobody has signed up yet. */
  empty: () => createWorld([]),
} satisfies Record<string, () => World>;

export type SeedName = keyof typeof seeds;

export const SEED_NAMES = Object.keys(seeds) as SeedName[];

export const plantSeed = (name: SeedName): World => seeds[name]();
