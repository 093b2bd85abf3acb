/*
 * Times the phone's stores of matches and of feed cards at the size of a very busy member's. `run`
 * fills a store right before the measurements that read it, so their order matters. It is put on
 * the global object to be started by name from outside.
 */
import { buildDiscoveryFeedExcludeIds } from '../src/discovery/feedExclusion';
import { getSwipedUserIds, loadFeedCards, markSwiped, saveFeedCards } from '../src/people/feedStore';
import { applyMatchSummaryDelta, loadMatches, replaceAllMatches, stampMatchRequest } from '../src/people/matchesStore';
import { defaultMatch } from '../src/people/matchMerge';
import { measure } from './measure';

const ids = (count: number) => Array.from({ length: count }, (_, index) => index + 1);
/**
 * A minute back for each id: a higher id is older, and 0 is now.
 */
const timeOf = (id: number) => new Date(Date.now() - id * 60_000).toISOString();

const match = (id: number) => ({
  ...defaultMatch(id),
  user_id: id,
  photo_url: `https://media.example/photos/${id}.jpg`,
  last_message: 'See you on Saturday at the market?',
  last_message_at: timeOf(id),
});

const feedCard = (id: number) => ({
  user_id: id,
  name: 'Rudo',
  age: 27,
  gender: 'Woman',
  height_cm: 168,
  location_json: '{"lat":-17.83,"lng":31.05,"city":"Harare","state":null,"country":"Zimbabwe"}',
  university: null,
  show_university: true,
  intent: 'Relationship',
  bio: 'Hiking, books and far too much tea. '.repeat(5),
  interests_json: '["Hiking","Books","Tea"]',
  photo_urls_json: JSON.stringify(ids(4).map((photo) => `https://media.example/photos/${id}-${photo}.jpg`)),
  photo_assets_json: null,
  prompts_json: null,
  is_verified: true,
  distance_km: 4.2,
  last_active: null,
  relationship_type: null,
  ethnicity_json: null,
  children: null,
  family_plans: null,
  religion: null,
  drinking: null,
  same_campus: false,
  song_json: null,
  fetched_at: timeOf(id),
});

function run(): void {
  // The ids 10, 20 and so on up to 2,000 are spread over the stored matches, and their time is
  // newer than that of any stored one, so the merge also changes the order.
  const news = ids(200).map((id) => ({
    match_id: id * 10,
    last_message: 'Yes!',
    last_message_at: timeOf(0),
    unread: 1,
  }));
  // Runs before each round, since a merge leaves the store up to date and the next one would find
  // nothing new.
  const fillMatches = () => replaceAllMatches(ids(2000).map(match), stampMatchRequest());
  measure(
    'Merge 200 summaries into 2,000 stored matches',
    () => applyMatchSummaryDelta({ matches: news, removed_match_ids: [] }, stampMatchRequest()),
    fillMatches,
  );
  measure('Read 2,000 matches in order', loadMatches);

  for (const id of ids(5000)) markSwiped(id, 'pass');
  // The cards 4701 to 5300 overlap the swiped 1 to 5000: half of the 600 belong to swiped members,
  // which reading the deck has to pass over.
  saveFeedCards(ids(5300).slice(4700).map(feedCard));
  measure('Name 1,000 of 5,000 swiped members for a feed request', () =>
    buildDiscoveryFeedExcludeIds({ held: ids(30), swiped: getSwipedUserIds() }),
  );
  measure('Read a deck of 60 out of 600 cards, 5,000 members swiped', () => loadFeedCards());
}

Object.assign(globalThis, { run });
