import type { FeedPage, SwipeResult } from '../src/services/api/feedApi';
import { idOf, numberField, numberList, optionalNumber, optionalText, textField, textList } from './fields';
import { memberRoute, Refusal, type Route } from './http';
import { ageOf, canInteract, type Member } from './members';
import { distanceKm, publicProfile } from './profileViews';
import { addMatch, announceMatch, isBlocked, isVisible, matchBetween, requirePerson } from './relations';
import { type Swipe, timeNow, type World } from './world';

type Filters = Readonly<Record<string, unknown>>;

const PAGE_SIZE = 30;
/** Below this many exact matches the feed widens its search. */
const FEW_RESULTS = 3;
const UNDO_WITHIN_MS = 10 * 60_000;

const GENDER_OF_PREFERENCE: Readonly<Record<string, string>> = {
  Women: 'Woman',
  Men: 'Man',
  'Non-binary': 'Non-binary',
};

const wants = (member: Member, other: Member): boolean =>
  member.profile.dating_preferences.some(
    (preference) => preference === 'Everyone' || GENDER_OF_PREFERENCE[preference] === other.profile.gender,
  );

/** Everybody whom the member may still meet. */
export const candidatesFor = (world: World, member: Member): Member[] => {
  const known = new Set(world.swipes.filter(({ from }) => from === member.id).map(({ to }) => to));
  return world.members.filter(
    (other) =>
      other !== member &&
      isVisible(other) &&
      !known.has(other.id) &&
      // Members who browse in private are only seen by those whom they liked.
      (!other.privacy.stealth || hasLiked(world, other.id, member.id)) &&
      wants(member, other) &&
      wants(other, member) &&
      !isBlocked(world, member.id, other.id) &&
      !matchBetween(world, member.id, other.id),
  );
};

const hasLiked = (world: World, from: number, to: number): boolean =>
  world.swipes.some((swipe) => swipe.from === from && swipe.to === to && swipe.action === 'like');

const fitsAge = (other: Member, filters: Filters): boolean => {
  const age = ageOf(other) ?? 0;
  return age >= (optionalNumber(filters, 'min_age') ?? 18) && age <= (optionalNumber(filters, 'max_age') ?? 120);
};

/** The filters that give way when hardly anybody is left, by the name of their field. */
function unmetFilters(member: Member, other: Member, filters: Filters): string[] {
  const { profile } = other;
  const maxDistance = optionalNumber(filters, 'max_distance_km');
  const ethnicities = textList(filters.ethnicity);
  const unmet = ['religion', 'intent', 'relationship_type', 'drinking'].filter((name) => {
    const wanted = optionalText(filters, name);
    return wanted && wanted !== profile[name as 'intent'];
  });
  const distance = distanceKm(member.profile.location, profile.location);
  if (maxDistance && distance !== null && distance > maxDistance) unmet.push('distance');
  if (ethnicities.length > 0 && !profile.ethnicity.some((one) => ethnicities.includes(one))) unmet.push('ethnicity');
  return unmet;
}

function feedPage(world: World, member: Member, body: Filters): FeedPage {
  if (!canInteract(member)) return { profiles: [], cursor: null, has_more: false, relaxation: null };
  const excluded = new Set(numberList(body.exclude_ids));
  const after = Number(body.cursor ?? 0);
  const people = candidatesFor(world, member)
    .filter((other) => !excluded.has(other.id) && fitsAge(other, body))
    .map((other) => ({ other, unmet: unmetFilters(member, other, body) }));
  const exact = people.filter(({ unmet }) => unmet.length === 0);
  const widened = exact.length < FEW_RESULTS && exact.length < people.length;
  const found = (widened ? people : exact)
    .sort((one, other) => one.unmet.length - other.unmet.length)
    .slice(body.exclude_mode === 'held' ? 0 : after);
  const page = found.slice(0, optionalNumber(body, 'limit') ?? PAGE_SIZE);
  const hasMore = page.length < found.length;
  return {
    profiles: page.map(({ other }) => publicProfile(world, other, member)),
    cursor: hasMore ? String(after + page.length) : null,
    has_more: hasMore,
    relaxation: {
      applied: widened,
      relaxed_fields: widened ? [...new Set(page.flatMap(({ unmet }) => unmet))] : [],
      reason: widened ? 'low_result_backfill' : null,
    },
  };
}

function swipe(world: World, member: Member, targetId: number, action: Swipe['action']): SwipeResult {
  const person = requirePerson(world, member, targetId);
  if (world.swipes.some(({ from, to }) => from === member.id && to === person.id)) {
    throw new Refusal(409, 'Already swiped');
  }
  const made: Swipe = { id: world.nextId(), from: member.id, to: person.id, action, at: timeNow() };
  world.swipes.push(made);
  if (action === 'pass' || !hasLiked(world, person.id, member.id)) {
    return { swipe_id: made.id, match: false, match_id: null, soft_pass: false };
  }
  const match = addMatch(world, [member.id, person.id]);
  announceMatch(world, match, member.id);
  return { swipe_id: made.id, match: true, match_id: match.id, soft_pass: false };
}

function undo(world: World, member: Member, swipeId: number): undefined {
  const made = world.swipes.find(({ id, from }) => id === swipeId && from === member.id);
  if (!made) throw new Refusal(404, 'Swipe not found');
  if (matchBetween(world, made.from, made.to)) throw new Refusal(409, "You matched, so this like can't be undone.");
  if (Date.now() - Date.parse(made.at) > UNDO_WITHIN_MS) throw new Refusal(410, 'Undo window expired');
  world.swipes.splice(world.swipes.indexOf(made), 1);
}

export const matchingRoutes: readonly Route[] = [
  memberRoute('POST', '/matching/feed', ({ world, member, body }) => ({ ...feedPage(world, member, body) })),
  memberRoute('POST', '/matching/swipe', ({ world, member, body }) => ({
    ...swipe(world, member, numberField(body, 'target_id'), textField(body, 'action') === 'like' ? 'like' : 'pass'),
  })),
  memberRoute('DELETE', '/matching/swipe/:id', ({ world, member, params }) => undo(world, member, idOf(params.id))),
  memberRoute('POST', '/matching/pair-choice', ({ world, member, body }) => {
    const selected = optionalNumber(body, 'selected_target_id');
    const swipes = ['left_target_id', 'right_target_id'].map((name) => {
      const target = numberField(body, name);
      return { target, id: swipe(world, member, target, target === selected ? 'like' : 'pass').swipe_id };
    });
    return {
      swipe_ids: swipes.map(({ id }) => id),
      selected_swipe_id: swipes.find(({ target }) => target === selected)?.id ?? null,
    };
  }),
  memberRoute('POST', '/matching/pair-choice/undo', ({ world, member, body }) => {
    for (const id of numberList(body.swipe_ids)) undo(world, member, id);
    return undefined;
  }),
];
