/*
 * Runs the daily introductions, from the quiz through the day's batch to a request and its match.
 * An introduction belongs to the member in `to`, who is shown the member in `person`; the first
 * may close it or reach out, the second may accept or reject. Nothing runs on a timer: a batch is
 * picked when its member asks for today's people, and expiry is judged on reading. An introduction
 * starts as pending, becomes reached_out, and ends closed or with a matchId.
 */
import type { DailyQuiz, DailyToday, IncomingDailyRequest } from '../src/services/api/dailyApi';
import { isJsonRecord } from '../src/services/jsonRecord';
import { deliverMessage } from './conversations';
import { flagField, idOf, optionalText } from './fields';
import { memberRoute, Refusal, type Route } from './http';
import { candidatesFor } from './matchingRoutes';
import { ageOf, canInteract, type Member } from './members';
import { photoUrls, publicProfile } from './profileViews';
import { addMatch, announceMatch, endMatch, isBlocked, matchBetween } from './relations';
import { type Introduction, type Match, memberWithId, timeNow, type World } from './world';

const HOUR_MS = 3_600_000;
/**
 * How long a request waits for its answer, counted from reaching out and not from the end of the
 * batch: one sent at 10:00 is open until 06:00 the next day.
 */
const REQUEST_HOURS = 20;
const BATCH_SIZE = 3;
/** The hour, in UTC, at which the next people are picked: morning in Harare. */
const BATCH_HOUR = 5;

const QUESTIONS: DailyQuiz['questions'] = [
  {
    id: 'weekend',
    prompt: 'It is Saturday morning. Where would we find you?',
    options: ['Still in bed', 'At the market', 'On a hike', 'At a family gathering'],
  },
  {
    id: 'talk',
    prompt: 'After a disagreement you would rather…',
    options: ['Talk at once', 'Sleep on it', 'Write it down', 'Laugh it off'],
  },
  {
    id: 'money',
    prompt: 'An unexpected $100 arrives. What happens to it?',
    options: ['Savings', 'A good dinner', 'Helping family', 'A small trip'],
  },
  {
    id: 'family',
    prompt: 'When should a partner meet your family?',
    options: ['In the first months', 'Once it is serious', 'At the engagement', 'They already ask about it'],
  },
  {
    id: 'evening',
    prompt: 'Your favourite kind of evening?',
    options: ['Cooking together', 'Live music', 'A film at home', 'A braai with friends'],
  },
];

/**
 * A single missing answer leaves the quiz unfinished, and without a finished quiz nobody is
 * picked.
 */
const hasFinishedQuiz = ({ daily }: Member): boolean => QUESTIONS.every(({ id }) => daily.answers[id]);

export const dailyQuiz = (member: Member): DailyQuiz => ({
  quiz_version: member.daily.quizVersion,
  questions: QUESTIONS,
  completed: hasFinishedQuiz(member),
  answers: member.daily.answers,
});

function nextBatchAt(): Date {
  const next = new Date();
  next.setUTCHours(BATCH_HOUR, 0, 0, 0);
  // At 03:00 UTC this is 05:00 the same day; at 05:00 sharp or at 14:00 it is 05:00 the next day.
  // UTC has no summer time, so adding 24 hours keeps the hour.
  return next.getTime() > Date.now() ? next : new Date(next.getTime() + 24 * HOUR_MS);
}

/**
 * Adds the introduction without checking whether these two have met before; todaysIntroductions
 * does that. Fields in `given` win over the defaults.
 */
export function introduce(world: World, to: Member, person: Member, given: Partial<Introduction> = {}): Introduction {
  const shared = to.profile.interests.filter((interest) => person.profile.interests.includes(interest));
  // Names two shared interests at most, though all of them count for the score. Two members
  // without a religion don't count as being of the same faith.
  const reasons = [
    ...(to.profile.intent === person.profile.intent ? [`Both: ${person.profile.intent}`] : []),
    ...(shared.length > 0 ? [`You share ${shared.slice(0, 2).join(' and ')}`] : []),
    ...(to.profile.religion === person.profile.religion && to.profile.religion ? ['Same faith'] : []),
  ];
  // Two shared interests, the same intent and the same faith make three reasons: 68 + 18 + 6 = 92.
  // With four shared interests it would be 98, which the cap brings down to 97.
  const introduction: Introduction = {
    id: world.nextId(),
    to: to.id,
    person: person.id,
    status: 'pending',
    message: '',
    score: Math.min(97, 68 + reasons.length * 6 + shared.length * 3),
    reasons,
    expiresAt: nextBatchAt().toISOString(),
    reachedOutAt: null,
    matchId: null,
    ...given,
  };
  world.introductions.push(introduction);
  return introduction;
}

/** Today's people; the first look after the quiz picks them, of the ages it asks for. */
function todaysIntroductions(world: World, member: Member, isOfAge: (person: Member) => boolean): Introduction[] {
  const now = timeNow();
  // A function and not a list, because it is read again after new introductions have been added.
  // Times are compared as text, which works while both have the same ISO form in UTC.
  const mine = () => world.introductions.filter(({ to, expiresAt }) => to === member.id && expiresAt > now);
  // Closed introductions count here until they expire, so closing all of them doesn't bring new
  // people before the next batch.
  if (mine().length === 0 && hasFinishedQuiz(member) && canInteract(member) && member.daily.enabled) {
    // Looks at expired introductions as well, so nobody is picked twice for the same member.
    const met = new Set(world.introductions.filter(({ to }) => to === member.id).map(({ person }) => person));
    const fresh = candidatesFor(world, member).filter((person) => !met.has(person.id) && isOfAge(person));
    for (const person of fresh.slice(0, BATCH_SIZE)) introduce(world, member, person);
  }
  // Somebody blocked after the batch was picked disappears from it and isn't replaced until the
  // next one.
  return mine().filter(({ person }) => !isBlocked(world, member.id, person));
}

function dailyToday(world: World, member: Member, query: URLSearchParams): DailyToday {
  const [youngest, oldest] = [Number(query.get('min_age') ?? 0), Number(query.get('max_age') ?? 200)];
  const isOfAge = (person: Member): boolean => {
    // An unknown age counts as 0, so such a person passes only if the query sets no lower limit
    // above that.
    const age = ageOf(person) ?? 0;
    return age >= youngest && age <= oldest;
  };
  return {
    ...dailyStatus(member),
    next_batch_at: nextBatchAt().toISOString(),
    streak: { current: member.daily.streak, reward_granted_today: false },
    introductions: todaysIntroductions(world, member, isOfAge).flatMap((introduction) => {
      const person = memberWithId(world, introduction.person);
      // Checked again because the batch may have been picked under other limits. A person of 25
      // picked earlier is left out once min_age is 30, but stays in the world and comes back when
      // the limit drops.
      if (!person || !isOfAge(person)) return [];
      return {
        id: introduction.id,
        status: introduction.status,
        match_id: introduction.matchId,
        expires_at: introduction.expiresAt,
        compatibility_score: introduction.score,
        compatibility_reasons: introduction.reasons,
        profile: publicProfile(world, person, member),
      };
    }),
  };
}

export const dailyStatus = (member: Member) => ({
  enabled: member.daily.enabled,
  reliability: 'reliable',
  profile_ready: canInteract(member),
  quiz_completed: hasFinishedQuiz(member),
});

/**
 * Needs a reachedOutAt: without one the date is invalid and toISOString throws. That is why
 * incomingIntroductions tests for reached_out first; reachOut sets the status and the time
 * together.
 */
const requestExpiresAt = ({ reachedOutAt }: Introduction): string =>
  new Date(Date.parse(reachedOutAt ?? '') + REQUEST_HOURS * HOUR_MS).toISOString();

/** Members who reached out and wait for an answer. */
export const incomingIntroductions = (world: World, member: Member): Introduction[] =>
  world.introductions.filter(
    (introduction) =>
      introduction.person === member.id &&
      introduction.status === 'reached_out' &&
      !introduction.matchId &&
      requestExpiresAt(introduction) > timeNow() &&
      !isBlocked(world, introduction.to, member.id),
  );

/**
 * A list of one or none, so that flatMap drops a request whose sender no longer exists.
 */
function incomingRequest(world: World, introduction: Introduction, member: Member): IncomingDailyRequest[] {
  const sender = memberWithId(world, introduction.to);
  if (!sender) return [];
  const { user_id, name, age, intent, bio, is_verified, location } = publicProfile(world, sender, member);
  return [
    {
      id: introduction.id,
      status: introduction.status,
      message: introduction.message,
      reached_out_at: introduction.reachedOutAt,
      expires_at: requestExpiresAt(introduction),
      match_id: introduction.matchId,
      profile: { user_id, name, age, intent, bio, photo_urls: photoUrls(world, sender), is_verified, location },
    },
  ];
}

/**
 * The side says whose introduction it has to be. An id that belongs to others gets the same 404 as
 * one that doesn't exist.
 */
function requireIntroduction(world: World, id: number, memberId: number, side: 'to' | 'person'): Introduction {
  const found = world.introductions.find((introduction) => introduction.id === id && introduction[side] === memberId);
  if (!found) throw new Refusal(404, 'This introduction is no longer available.');
  return found;
}

function meet(world: World, introduction: Introduction, by: Member): Match {
  const match = addMatch(world, [introduction.to, introduction.person], { introductionId: introduction.id });
  introduction.matchId = match.id;
  // Announced before the message goes out, so the phones know the match by the time a message in
  // it arrives. The message comes from the member who reached out, whoever caused the match.
  announceMatch(world, match, by.id);
  if (introduction.message) deliverMessage(world, match, { from: introduction.to, body: introduction.message });
  return match;
}

function reachOut(world: World, member: Member, introduction: Introduction, message: string) {
  if (introduction.expiresAt <= timeNow()) throw new Refusal(410, 'This introduction has expired.');
  if (introduction.status === 'closed') throw new Refusal(409, 'This introduction is closed.');
  // Reaching out again replaces the message but keeps the first time, so it doesn't prolong the 20
  // hours.
  Object.assign(introduction, { status: 'reached_out', message, reachedOutAt: introduction.reachedOutAt ?? timeNow() });
  // Looks for the mirror image: an introduction that showed this member to the same person, who
  // has already reached out. The match is then made from that one, with its message as the
  // opening, and both introductions carry the same match id.
  const theirs = incomingIntroductions(world, member).find(({ to }) => to === introduction.person);
  // Both reached out: nobody has to wait for an answer.
  if (theirs && !introduction.matchId) introduction.matchId = meet(world, theirs, member).id;
  return { match_id: introduction.matchId };
}

export const dailyRoutes: readonly Route[] = [
  memberRoute('GET', '/daily/quiz', ({ member }) => ({ ...dailyQuiz(member) })),
  memberRoute('PUT', '/daily/quiz', ({ member, body }) => {
    const answers = isJsonRecord(body.answers) ? body.answers : {};
    // Has to be read before the loop changes the answers. The streak then grows when the quiz
    // becomes complete, and not when a finished one is edited.
    const wasFinished = hasFinishedQuiz(member);
    for (const { id, options } of QUESTIONS) {
      // An answer that isn't among the options is skipped without a refusal, and an earlier answer
      // stays. A call may therefore bring just some of the answers.
      const answer = optionalText(answers, id);
      if (answer && options.includes(answer)) member.daily.answers[id] = answer;
    }
    if (!wasFinished && hasFinishedQuiz(member)) member.daily.streak += 1;
    return { ...dailyQuiz(member) };
  }),
  memberRoute('GET', '/daily/status', ({ member }) => dailyStatus(member)),
  memberRoute('PUT', '/daily/settings', ({ member, body }) => {
    // Switching off stops new batches; people already picked are still shown until they expire.
    member.daily.enabled = flagField(body, 'enabled');
    return dailyStatus(member);
  }),
  memberRoute('GET', '/daily/today', ({ world, member, query }) => ({ ...dailyToday(world, member, query) })),
  memberRoute('GET', '/daily/incoming', ({ world, member }) =>
    incomingIntroductions(world, member).flatMap((introduction) => incomingRequest(world, introduction, member)),
  ),
  memberRoute('POST', '/daily/introductions/:id/close', ({ world, member, params }) => {
    const introduction = requireIntroduction(world, idOf(params.id), member.id, 'to');
    // Also withdraws a request that was sent, since incomingIntroductions lists only those that
    // are reached_out.
    introduction.status = 'closed';
    return { status: introduction.status };
  }),
  memberRoute('POST', '/daily/introductions/:id/reach-out', ({ world, member, params, body }) =>
    reachOut(
      world,
      member,
      requireIntroduction(world, idOf(params.id), member.id, 'to'),
      optionalText(body, 'message') ?? 'Hey',
    ),
  ),
  memberRoute('POST', '/daily/introductions/:id/accept', ({ world, member, params }) => {
    const introduction = requireIntroduction(world, idOf(params.id), member.id, 'person');
    // Makes a repeated accept answer with the same match. It has to come before the next check,
    // because matched introductions are no longer incoming and would be refused as expired.
    if (introduction.matchId) return { match_id: introduction.matchId };
    // Covers everything that ends a request in one test: closed, older than 20 hours, or a block
    // between the two.
    if (!incomingIntroductions(world, member).includes(introduction)) {
      throw new Refusal(410, 'This Daily request has expired.');
    }
    return { match_id: meet(world, introduction, member).id };
  }),
  memberRoute('POST', '/daily/introductions/:id/reject', ({ world, member, params }) => {
    const introduction = requireIntroduction(world, idOf(params.id), member.id, 'person');
    introduction.status = 'closed';
    const match = matchBetween(world, member.id, introduction.to);
    // Rejecting after a match ends it too, but only if it came from this introduction; a match
    // that the two have by another way stays.
    if (match?.introductionId === introduction.id) endMatch(world, match);
    return { status: introduction.status };
  }),
];
