import { writeCacheFile } from '../src/device/files.web';
import { startPhoneWith } from '../src/device/scriptedDatabase.web';
import * as groupChat from '../src/meets/groupChat/groupChatApi';
import * as meetups from '../src/meets/hosting/meetupsApi';
import * as meets from '../src/meets/meetsApi';
import { blockUser, syncBlockedRelationshipCache } from '../src/people/blocks';
import * as account from '../src/services/api/accountApi';
import { fetchAppBootstrap } from '../src/services/api/appBootstrap';
import * as daily from '../src/services/api/dailyApi';
import * as email from '../src/services/api/emailApi';
import * as feed from '../src/services/api/feedApi';
import * as inbox from '../src/services/api/inboxApi';
import * as likes from '../src/services/api/likesApi';
import * as matches from '../src/services/api/matchesApi';
import * as messages from '../src/services/api/messagesApi';
import * as photos from '../src/services/api/photoApi';
import * as privacy from '../src/services/api/privacyApi';
import * as profile from '../src/services/api/profileApi';
import * as safety from '../src/services/api/safetyApi';
import { getProfileStatusBundle } from '../src/services/api/statusBundle';
import { fetchStickers } from '../src/services/api/stickers';
import * as tabBadges from '../src/services/api/tabBadgesApi';
import * as verification from '../src/services/api/verificationApi';
import { saveSession } from '../src/services/session/sessionStore';
import { loginUser } from '../src/services/session/signInCalls';
import { plantSeed, SEED_PASSWORD } from './seeds';
import { type Standin, startStandin } from './server';
import { PICTURE, TestPhone } from './testPhone';

/**
 * The seeded member who is signed in for the whole table. The meets calls also take this address
 * as an argument.
 */
const TENDAI = 'tendai@livoza.example';
/**
 * Links two rows: the payment is started with this token, and the look at it names the payment by
 * the same token, with null in place of a reference.
 */
const TOKEN = 'b0daa52ef4014185831fcbbc80b83859';

/**
 * Shared by all rows and not reset between them. The place in event 502 is given up and then
 * claimed back, and the second report is answered "already_reported" because of the first. Moving
 * a row, or running it alone, can change its answer.
 */
let standin: Standin;
let picture = '';
let match = 0;

/** The app's own calls, with a certificate that only this machine trusts. */
const trustingFetch: typeof fetch = async (input, init) => {
  // fetch accepts a string, a URL or a Request, with or without init. Building a Request brings
  // them to one form, from which method, headers and content can be read.
  const request = new Request(input, init);
  const { pathname, search } = new URL(request.url);
  // Read as bytes, so that a form with a picture goes on unchanged; its boundary travels in the
  // content-type header, which is copied with the others. A call without content passes undefined
  // instead of an empty buffer.
  const content = Buffer.from(await request.arrayBuffer());
  // This phone is new for each call and never signs in. Who is calling is decided by the headers
  // that the app itself has set.
  const reply = await new TestPhone(standin).send(
    request.method,
    pathname + search,
    content.length > 0 ? content : undefined,
    Object.fromEntries(request.headers),
  );
  // The parsed answer is turned back into text, so that the app's own parsing and checks run on
  // it. Binary answers are passed on without content.
  const text = Buffer.isBuffer(reply.body) ? null : JSON.stringify(reply.body);
  // The Response constructor throws when a 204 is given a body, even an empty one. Other statuses
  // keep theirs, so the app gets to see refusals as well.
  return new Response(reply.status === 204 ? null : text, { status: reply.status });
};

beforeAll(async () => {
  await startPhoneWith();
  // Port 0 lets the system pick a free port, so this server doesn't collide with one that is
  // already running.
  standin = await startStandin({ world: plantSeed('harare'), port: 0 });
  globalThis.fetch = trustingFetch;
  // Signs in by the app's own way, so that the calls in the table go out with this session.
  await saveSession(await loginUser(TENDAI, SEED_PASSWORD));
  // Written once and used by each row that uploads a picture, from the profile photo to the
  // selfie.
  picture = await writeCacheFile('a', 'jpg', new Blob([new Uint8Array(PICTURE)], { type: 'image/jpeg' }));
  // Looks the match up by its other member, number 2. Without such a match the id stays 0, and the
  // rows about messages would ask for a conversation that isn't theirs.
  match = (await matches.fetchMatchesHydrated()).find(({ user_id }) => user_id === 2)?.match_id ?? 0;
});

afterAll(() => standin.close());

/**
 * Reads the world directly instead of asking the server. A name that nobody has gives 0, so a
 * misspelt one shows up as a failing row and not as an error here.
 */
const idOf = (name: string): number => standin.world.members.find(({ profile }) => profile.name === name)?.id ?? 0;
/**
 * Matches whatever is neither null nor undefined. It stands where a field has to be filled but its
 * value changes from run to run, such as an id, an address or a time.
 */
const something = expect.anything();
/**
 * For calls that resolve without a value. It is compared by toEqual below, so null would not pass
 * for it.
 */
const nothing = undefined;

/** The app checks every answer as it comes in: a field that is missing or of another type fails its call. */
test.each<[string, () => Promise<unknown>, unknown]>([
  ['bootstrap', fetchAppBootstrap, { auth: { status: 'active' }, profile: something, blocks: something }],
  ['status bundle', () => getProfileStatusBundle(true), { profile: { can_interact: true }, stealth: something }],
  ['account status', account.getAccountStatus, { status: 'active', appeal_history: [] }],
  ['push token', () => account.registerPushToken('token', 1), nothing],
  ['heartbeat', account.sendForegroundHeartbeat, something],
  ['location', () => account.updateCurrentLocation(-17.8, 31), { lat: -17.8, lng: 31, city: 'Harare' }],
  ['referrals', account.getReferralsMe, { enabled: true, code: something, link: something }],
  ['insights', account.getPremiumInsights, { weekly_visibility: { summary: something } }],

  ['own profile', profile.fetchMyProfileForSync, { name: 'Tendai', has_profile: true, photo_urls: something }],
  ['a profile', () => profile.fetchProfile(2), { name: 'Rudo', photo_urls: something }],
  ['preferences', () => profile.updateDatingPreferences(['Women']), ['Women']],
  ['visibility', () => profile.updateProfileVisibility({ show_religion: false }), { show_religion: false }],
  ['a late draft', () => profile.saveOnboardingDraftStep(2, { name: 'Tendai' }), false],
  ['photos', photos.fetchMyPhotos, [{ url: something, can_remove: true }, {}, {}, {}]],
  ['a photo by form', () => photos.uploadMyPhoto(picture), { id: something, url: something }],

  ['feed', () => feed.fetchFeed(50, null, 2, [], { minAge: 18 }), { profiles: [something, something] }],
  ['likes', likes.fetchLikedYou, { count: 6, likes: something }],
  ['liked', likes.fetchLikedProfiles, { profiles: [{ name: 'Munashe' }, { gold_reach_out_status: 'pending' }, {}] }],
  ['a pair', () => feed.sendPairChoice(idOf('Anesu'), idOf('Tsitsi'), null), { selected_swipe_id: null }],
  ['a reach-out', () => likes.createGoldReachOut(idOf('Nomsa'), 'Hi', 'one'), { status: 'pending' }],
  ['matches', matches.fetchMatches, expect.arrayContaining([expect.objectContaining({ name: 'Rudo', unread: 2 })])],
  ['delta', () => matches.fetchMatchSummaryDelta('2020-01-01T00:00:00Z', [1]), { removed_match_ids: [1] }],
  ['badges', tabBadges.fetchMatchingBadgeCounts, { likes_count: 6, unread_count: 3, pending_daily_count: 2 }],

  ['quiz', daily.fetchDailyQuiz, { completed: true }],
  ['Daily status', daily.fetchDailyStatus, { enabled: true }],
  ['today', () => daily.fetchDailyToday({ minAge: 18 }), { introductions: [{ status: 'pending' }, {}, {}] }],
  ['incoming', daily.fetchIncomingDailyIntroductions, [{ profile: { name: 'Fadzai' } }, {}]],

  ['messages', () => messages.fetchMessages(match, { limit: 2 }), [{ sender_id: 2 }, { sender_id: 2 }]],
  ['a message', () => messages.sendMessageRest(match, 'Hi', { client_id: 'one' }), { body: 'Hi', client_id: 'one' }],
  ['read', () => messages.markRead(match), nothing],
  ['openers', () => messages.fetchConversationOpeners(match), { openers: something }],
  ['an upload', () => messages.createChatImageUpload(), { upload_id: something, upload_url: something }],
  ['a chat photo by form', () => messages.uploadChatImageFile(picture), something],
  ['stickers', fetchStickers, { can_make: true, packs: [{ slug: 'mazita' }] }],

  ['threads', inbox.fetchCommunicationThreads, [{ user_unread_count: 1 }, {}, {}]],
  ['an attachment', () => inbox.uploadCommunicationAttachmentFile(picture), { mime_type: 'image/jpeg' }],
  ['a question', () => inbox.createSupportThread('Badge', 'When?'), { messages: [{ body: 'When?' }] }],

  ['events', () => meets.fetchMeetEvents(TENDAI), expect.arrayContaining([expect.objectContaining({ id: 501 })])],
  ['own events', () => meets.fetchMyMeetEvents(TENDAI), expect.arrayContaining([expect.objectContaining({ id: 502 })])],
  ['an event', () => meets.fetchMeetEvent(502, TENDAI), { venue_name: something, group_chat: 'open' }],
  ['a given up place', () => meets.cancelMeetRegistration(502, TENDAI), { status: 'cancelled' }],
  [
    'a place',
    () => meets.updateMeetRegistration(502, 'claim', TENDAI),
    { event: { registration: { status: 'confirmed' } } },
  ],
  ['a group chat', () => groupChat.findEventGroupChat(502, TENDAI), { id: 7502, participantCount: 6 }],
  ['its messages', () => groupChat.fetchMeetChatMessages(7502, TENDAI), { items: something, next_cursor: null }],
  [
    'a message to it',
    () => groupChat.sendMeetChatMessage(7502, 'Hi', 'a1', TENDAI),
    { client_id: 'a1', is_mine: true },
  ],
  ['a ticket', () => meets.fetchMeetTicket(502, TENDAI), { qr_payload: something, registration_id: something }],
  ['no payment to go on with', () => meets.recoverMeetPayment(501, TENDAI), { found: false }],
  [
    'a payment',
    () =>
      meets.initiateMeetPayment(501, { method: 'web', phone: '', recoveryToken: TOKEN, expectedAmount: 12 }, TENDAI),
    { reference: something, poll_url: something, redirect_url: something, status: '' },
  ],
  ['a look at it', () => meets.reconcileMeetPayment(null, TOKEN, TENDAI), { status: 'sent', retry_allowed: false }],
  [
    'a suggested meetup',
    () =>
      meetups.suggestMeetup(
        {
          title: 'Kites',
          description: 'Over the dam',
          city: 'Harare',
          place: 'The wall',
          starts_at: new Date(Date.now() + 86_400_000).toISOString(),
          ends_at: new Date(Date.now() + 90_000_000).toISOString(),
          capacity: 6,
        },
        TENDAI,
      ),
    nothing,
  ],
  ['own meetups', () => meetups.fetchMyMeetups(TENDAI), { can_suggest: true, meetups: something }],
  ['a cancelled meetup', () => meetups.cancelMyMeetup(511, TENDAI), nothing],

  ['selfie check', () => verification.precheckVerificationSelfie(picture), { faceDetected: true, url: something }],
  ['selfie', () => verification.submitVerificationSelfie(picture), { status: 'approved' }],
  ['verifications', () => verification.getVerificationStatus(true), [{ status: 'approved' }]],
  ['email status', email.getEmailVerificationStatus, { account_verified: true, recovery_actions: something }],
  ['resent code', () => email.resendVerification('tendai@livoza.example'), { status: 'already_verified' }],
  ['support review', email.requestEmailVerificationSupportReview, { message: something }],

  ['privacy', () => privacy.updatePrivacySettings({ show_location: false }), { show_location: false }],
  ['pause', () => privacy.pauseAccount('1w'), { paused_until: something }],
  ['resume', privacy.unpauseAccount, { paused_until: null }],
  ['stealth', () => privacy.toggleStealth(true), { enabled: true }],
  ['a block', () => blockUser(idOf('Munashe')), nothing],
  ['blocks', syncBlockedRelationshipCache, { blocked_ids: [something] }],
  ['a report', () => safety.submitReport(idOf('Munashe'), 'spam', 'Ads'), 'submitted'],
  ['the same report', () => safety.submitReport(idOf('Munashe'), 'spam', 'Ads'), 'already_reported'],
  ['a concern', () => safety.submitReport(null, 'other', 'At a meetup'), 'submitted'],
  ['feedback', () => safety.submitFeedback('idea', 'Stickers', 'More of them'), nothing],
])('the app can read the answer: %s', async (_name, call, expected) => {
  // The call is made only now, so it meets the world as the rows before it left it.
  const answer = await call();
  // The wrapper lets one comparison serve every kind of answer: toMatchObject refuses a bare
  // string or number, yet a row may expect `something`, which is an object itself. Objects may
  // have more fields than expected, but arrays must have the same length: [{ user_unread_count: 1
  // }, {}, {}] asks for exactly three threads and looks into the first. Plain values such as false
  // or "submitted" are compared whole.
  if (typeof expected === 'object' && expected !== null) expect({ answer }).toMatchObject({ answer: expected });
  else expect(answer).toEqual(expected);
});
