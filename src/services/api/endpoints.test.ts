import { startPhoneWith } from '../../device/storeLab.web';
import { makeSession, playService, reply, silence } from '../requests/scriptedService';
import { clearSession, saveSession } from '../session/sessionStore';
import * as account from './accountApi';
import * as daily from './dailyApi';
import * as email from './emailApi';
import * as feed from './feedApi';
import * as inbox from './inboxApi';
import * as likes from './likesApi';
import * as matches from './matchesApi';
import * as messages from './messagesApi';
import * as photos from './photoApi';
import * as privacy from './privacyApi';
import * as profile from './profileApi';
import * as safety from './safetyApi';
import * as tabBadges from './tabBadgesApi';
import * as verification from './verificationApi';

const TIMED_OUT = 'The request timed out. Check your connection and try again.';
const DAILY = 'Daily introductions are unavailable right now.';
const CHAT_IMAGE = 'Cannot send image right now. Check your connection and try again.';

const thread = {
  id: 5,
  subject: 'Hello',
  category: 'support',
  status: 'open',
  user_reply_enabled: true,
  user_unread_count: 1,
  admin_unread_count: 0,
  last_message_preview: 'Hi',
  last_message_at: '2031-01-01T10:00:00Z',
  created_at: null,
};
const message = {
  id: 9,
  sender_id: 2,
  client_id: 'local-1',
  body: 'Hi',
  message_type: 'text',
  media_width: null,
  media_height: null,
  reply_to_id: 8,
  reply_preview: { id: 8, sender_id: 1, body: 'Yes?' },
  reactions: [{ emoji: 'x', count: 1 }],
  reactions_changed_at: null,
  delivered_at: null,
  read_at: null,
  created_at: '2031-01-01T10:00:00Z',
};
const match = {
  match_id: 3,
  user_id: 2,
  name: 'Tariro',
  photo_url: null,
  last_message: '',
  last_message_at: null,
  unread: 1,
  matched_at: '2031-01-01T10:00:00Z',
  is_online: false,
  last_active: null,
  is_verified: true,
  summary_updated_at: null,
  source: 'daily',
  daily_introduction_id: 4,
  daily_can_reject: true,
};
const reachOut = {
  role: 'sender',
  status: 'pending',
  user_id: 2,
  name: 'Tariro',
  photo_url: null,
  message: 'Hi',
  created_at: '2031-01-01T10:00:00Z',
  match_id: null,
};
const quiz = {
  quiz_version: '7',
  questions: [{ id: 'q1', prompt: 'Tea?', options: ['Yes', 'No'] }],
  completed: true,
  answers: { q1: 'Yes' },
};
const privacyStatus = { paused_until: null, show_last_active: true, show_location: false };
const photo = { id: 6, url: 'https://media/6.jpg' };
const myPhoto = { ...photo, moderation_status: 'processing', replacement: null };
const session = { upload_id: 7, upload_url: 'https://media/put/7' };
const verified = { account_verified: true, email_verified: false };

interface Endpoint {
  name: string;
  call: () => Promise<unknown>;
  asks: string;
  sends?: unknown;
  /** What the service answers; without it, the call has no result. */
  reply?: unknown;
  /** The result where it isn't the reply. */
  gives?: unknown;
  failure: string;
  /** Whose words a refusal brings: the service's as they are, made readable, or never the service's. */
  words?: 'readable' | 'own';
  /** The result of a success whose reply is no JSON; without it, the call fails. */
  harmless?: unknown;
  waitsMs?: number;
  timedOut?: string;
}

const endpoints: Endpoint[] = [
  {
    name: 'registerPushToken',
    call: () => account.registerPushToken('t'),
    asks: 'POST /auth/push-token',
    sends: { push_token: 't', device_platform: 'android', app: 'livoza' },
    failure: "We're having trouble setting up notifications. Please try again soon.",
    words: 'readable',
  },
  {
    name: 'registerPushToken with channels',
    call: () => account.registerPushToken('t', 1),
    asks: 'POST /auth/push-token',
    sends: { push_token: 't', device_platform: 'android', app: 'livoza', android_channels: 1 },
    failure: "We're having trouble setting up notifications. Please try again soon.",
    words: 'readable',
  },
  {
    name: 'sendForegroundHeartbeat',
    call: account.sendForegroundHeartbeat,
    asks: 'POST /app/foreground-heartbeat',
    sends: { platform: 'android', client_id: 'phone', state: 'active' },
    reply: { ok: true },
    failure: 'Foreground heartbeat failed',
    words: 'readable',
    harmless: {},
    waitsMs: 8_000,
  },
  {
    name: 'getAccountStatus',
    call: account.getAccountStatus,
    asks: 'GET /auth/me/status',
    reply: {
      status: 'suspended',
      suspension_reason: 'spam',
      ban_reason: null,
      suspended_at: null,
      banned_at: null,
      suspension_count: 2,
      has_pending_appeal: true,
      appeal_history: [{ id: 1, status: 'open', reason: 'Sorry' }],
      support_email: 'help@x.example',
      phone_verified: true,
    },
    failure: 'Failed to get account status',
  },
  {
    name: 'submitAppeal',
    call: () => account.submitAppeal('Sorry'),
    asks: 'POST /auth/me/appeal',
    sends: { reason: 'Sorry' },
    failure: 'Appeal submission failed',
  },
  {
    name: 'saveUsernameRecoverySetup',
    call: () => account.saveUsernameRecoverySetup('c', 'p'),
    asks: 'POST /auth/username/recovery-setup',
    sends: { contact: 'c', recovery_phrase: 'p' },
    reply: { username_recovery_setup_completed: true },
    failure: 'Recovery setup failed. Check your connection and try again.',
    words: 'readable',
    waitsMs: 30_000,
  },
  {
    name: 'deleteMyAccount',
    call: () => account.deleteMyAccount('', ''),
    asks: 'DELETE /account/me',
    sends: { reason: 'other', notes: null },
    failure: 'Account deletion failed',
  },
  {
    name: 'getReferralsMe',
    call: account.getReferralsMe,
    asks: 'GET /referrals/me',
    reply: { enabled: true, code: 'X', link: 'https://x', invited_count: 3, qualified_count: 2, rewarded_count: 1 },
    failure: 'Failed to load referral info',
    words: 'own',
  },
  {
    name: 'getPremiumInsights',
    call: account.getPremiumInsights,
    asks: 'GET /subscriptions/premium-insights',
    reply: {
      weekly_visibility: { incoming_likes_7d: 3, matches_7d: 1, profile_score: 80, summary: 'Good' },
      priority_window_label: 'Normal',
      optimization_prompts: ['Add a photo'],
    },
    failure: 'Failed to load premium insights',
  },
  {
    name: 'fetchMyProfile',
    call: profile.fetchMyProfile,
    asks: 'GET /profiles/me',
    reply: { name: 'Rudo', bio: null, features: { referral_program: true } },
    failure: 'Failed to load profile',
    words: 'readable',
  },
  {
    name: 'fetchMyProfileForSync',
    call: () => profile.fetchMyProfileForSync('rudo'),
    asks: 'GET /profiles/me',
    reply: { name: 'Rudo' },
    failure: 'Unable to confirm your profile right now. Please log in again.',
    words: 'readable',
  },
  {
    name: 'fetchProfile',
    call: () => profile.fetchProfile(2),
    asks: 'GET /profiles/2',
    reply: { name: 'Tariro', photo_urls: ['https://media/1.jpg'], is_verified: true, height_cm: null },
    gives: { name: 'Tariro', photo_urls: ['https://media/1.jpg'], is_verified: true },
    failure: "Couldn't load this profile. Please try again.",
    words: 'own',
  },
  {
    name: 'upsertProfile',
    call: () => profile.upsertProfile({ name: 'Rudo' } as profile.ProfileUpsertPayload, { accountScope: 'rudo' }),
    asks: 'PUT /profiles/me',
    sends: { name: 'Rudo' },
    reply: { photo_urls: ['https://media/1.jpg'], status: 'active' },
    failure: 'Profile save failed',
    waitsMs: 30_000,
  },
  {
    name: 'updateDatingPreferences',
    call: () => profile.updateDatingPreferences(['Men'], { accountScope: 'rudo' }),
    asks: 'PUT /profiles/me/dating-preferences',
    sends: { dating_preferences: ['Men'] },
    reply: { dating_preferences: ['Men', 'Women'] },
    gives: ['Men', 'Women'],
    failure: 'Failed to update dating preferences',
    harmless: ['Men'],
    waitsMs: 30_000,
  },
  {
    name: 'updateProfileGender',
    call: () => profile.updateProfileGender('Woman'),
    asks: 'PATCH /profiles/me/gender',
    sends: { gender: 'Woman' },
    reply: { gender: 'Woman' },
    failure: "Couldn't update gender",
    words: 'readable',
    waitsMs: 30_000,
  },
  {
    name: 'updateProfileVisibility',
    call: () => profile.updateProfileVisibility({ show_religion: false }),
    asks: 'PATCH /profiles/me/visibility',
    sends: { show_religion: false },
    reply: { show_religion: false, show_drinking: true },
    failure: "Couldn't update profile visibility",
    words: 'readable',
  },
  {
    name: 'saveOnboardingDraftStep',
    call: () => profile.saveOnboardingDraftStep(3, { photos: ['file:///1.jpg', 'https://media/1.jpg'] }),
    asks: 'PATCH /profiles/me/onboarding-draft',
    sends: { step: 3, values: { photos: ['https://media/1.jpg'] } },
    reply: { status: 'active' },
    gives: false,
    harmless: true,
    failure: 'Onboarding draft save failed',
    words: 'readable',
    waitsMs: 10_000,
  },
  {
    name: 'fetchMyPhotos',
    call: photos.fetchMyPhotos,
    asks: 'GET /profiles/me/photos',
    reply: [myPhoto],
    failure: 'Failed to load photos',
  },
  {
    name: 'createMyPhotoUpload',
    call: () => photos.createMyPhotoUpload('image/png', 4),
    asks: 'POST /profiles/me/photos/uploads',
    sends: { mime_type: 'image/png', replaces_photo_id: 4 },
    reply: session,
    failure: 'Failed to create upload session',
    timedOut: 'Cannot upload photo right now. Check your connection and try again.',
  },
  {
    name: 'cancelMyPhotoUpload',
    call: () => photos.cancelMyPhotoUpload(7),
    asks: 'DELETE /profiles/me/photos/uploads/7',
    failure: 'Photo upload cleanup failed',
    timedOut: 'Cannot delete photo right now. Check your connection and try again.',
  },
  {
    name: 'deleteMyPhoto',
    call: () => photos.deleteMyPhoto(6),
    asks: 'DELETE /profiles/me/photos/6',
    failure: 'Photo delete failed',
    timedOut: 'Cannot delete photo right now. Check your connection and try again.',
  },
  {
    name: 'makeMyPhotoPrimary',
    call: () => photos.makeMyPhotoPrimary(6),
    asks: 'POST /profiles/me/photos/6/primary',
    reply: [myPhoto],
    failure: "We couldn't change your main photo. Please try again.",
    timedOut: 'Cannot update your photos right now. Check your connection and try again.',
  },
  {
    name: 'registerPhotoUrl',
    call: () => photos.registerPhotoUrl(photo.url),
    asks: 'POST /profiles/me/photos/url',
    sends: { url: photo.url },
    reply: photo,
    failure: 'Photo registration failed',
    timedOut: 'Cannot upload photo right now. Check your connection and try again.',
  },
  {
    name: 'fetchFeed',
    call: () =>
      feed.fetchFeed(
        50,
        'next',
        20,
        Array.from({ length: 1_500 }, (_, id) => id),
        { minAge: 20, maxAge: 30, ethnicity: ' Shona , ,Ndebele', relationshipType: 'Monogamy' },
        { chainPreview: true },
      ),
    asks: 'POST /matching/feed',
    sends: {
      limit: 20,
      max_distance_km: 50,
      cursor: 'next',
      chain_preview: true,
      exclude_ids: Array.from({ length: 1_000 }, (_, id) => id),
      min_age: 20,
      max_age: 30,
      ethnicity: ['Shona', 'Ndebele'],
      relationship_type: 'Monogamy',
    },
    reply: { profiles: [], cursor: null, has_more: false, relaxation: null },
    failure: 'Failed to load feed',
    words: 'own',
  },
  {
    name: 'fetchFeed around what the phone holds',
    call: () => feed.fetchFeed(null, 'next', undefined, [], {}, { excludeMode: 'held' }),
    asks: 'POST /matching/feed',
    sends: { limit: 30, exclude_mode: 'held' },
    reply: { profiles: [], cursor: null, has_more: false },
    failure: 'Failed to load feed',
    words: 'own',
  },
  {
    name: 'sendSwipe',
    call: () => feed.sendSwipe(2, 'like'),
    asks: 'POST /matching/swipe',
    sends: { target_id: 2, action: 'like' },
    reply: { swipe_id: 1, match: true, match_id: 3, soft_pass: false },
    failure: 'Swipe failed',
  },
  {
    name: 'undoSwipe',
    call: () => feed.undoSwipe(1),
    asks: 'DELETE /matching/swipe/1',
    failure: 'Undo failed',
  },
  {
    name: 'sendPairChoice',
    call: () => feed.sendPairChoice(2, 3, null),
    asks: 'POST /matching/pair-choice',
    sends: { left_target_id: 2, right_target_id: 3, selected_target_id: null },
    reply: { swipe_ids: [1, 2], selected_swipe_id: null },
    failure: 'Choice failed',
  },
  {
    name: 'undoPairChoice',
    call: () => feed.undoPairChoice([1, 2]),
    asks: 'POST /matching/pair-choice/undo',
    sends: { swipe_ids: [1, 2] },
    failure: 'Undo failed',
  },
  {
    name: 'fetchLikedYou',
    call: likes.fetchLikedYou,
    asks: 'GET /matching/liked-you',
    reply: { count: 0, total_count: 4, likes: [] },
    failure: 'Failed to load likes',
    words: 'own',
  },
  {
    name: 'fetchLikedProfiles',
    call: likes.fetchLikedProfiles,
    asks: 'GET /matching/liked-profiles',
    reply: { profiles: [] },
    failure: 'Failed to load profiles you liked',
    words: 'own',
  },
  {
    name: 'createGoldReachOut',
    call: () => likes.createGoldReachOut(2, 'Hi', 'c1'),
    asks: 'POST /matching/gold-reach-outs',
    sends: { target_id: 2, message: 'Hi', client_id: 'c1' },
    reply: { reach_out_id: 4, status: 'pending' },
    failure: 'Reach-out failed',
  },
  {
    name: 'fetchGoldReachOut',
    call: () => likes.fetchGoldReachOut(4),
    asks: 'GET /matching/gold-reach-outs/4',
    reply: reachOut,
    failure: 'Reach-out unavailable',
  },
  {
    name: 'replyToGoldReachOut',
    call: () => likes.replyToGoldReachOut(4, 'Yes', 'c2'),
    asks: 'POST /matching/gold-reach-outs/4/reply',
    sends: { message: 'Yes', client_id: 'c2' },
    reply: { ...reachOut, match_id: 3 },
    failure: 'Reply failed',
  },
  {
    name: 'declineGoldReachOut',
    call: () => likes.declineGoldReachOut(4),
    asks: 'POST /matching/gold-reach-outs/4/decline',
    failure: 'Decline failed',
  },
  {
    name: 'fetchMatchesHydrated',
    call: matches.fetchMatchesHydrated,
    asks: 'GET /matching/matches/hydrated',
    reply: [match],
    failure: 'Failed to load matches',
    words: 'own',
    waitsMs: 30_000,
  },
  {
    name: 'fetchMatches',
    call: matches.fetchMatches,
    asks: 'GET /matching/matches',
    reply: [match],
    failure: 'Failed to load matches',
    words: 'own',
    waitsMs: 30_000,
  },
  {
    name: 'fetchMatchSummaryDelta',
    call: () => matches.fetchMatchSummaryDelta('2031-01-01T10:00:00+02:00', [3, 4]),
    asks: 'GET /matching/matches/summary-delta?since=2031-01-01T10%3A00%3A00%2B02%3A00&known_match_ids=3%2C4',
    reply: { matches: [match], removed_match_ids: [4] },
    failure: 'Failed to load match summary updates',
    words: 'own',
    waitsMs: 30_000,
  },
  {
    name: 'fetchMatchSummaryDelta from the start',
    call: () => matches.fetchMatchSummaryDelta(null, []),
    asks: 'GET /matching/matches/summary-delta',
    reply: { matches: [], removed_match_ids: [] },
    failure: 'Failed to load match summary updates',
    words: 'own',
    waitsMs: 30_000,
  },
  {
    name: 'unmatchUser',
    call: () => matches.unmatchUser(3),
    asks: 'POST /account/matches/3/unmatch',
    failure: 'Unmatch failed',
  },
  {
    name: 'fetchMatchingBadgeCounts',
    call: tabBadges.fetchMatchingBadgeCounts,
    asks: 'GET /matching/badge-counts',
    reply: { likes_count: 1, unread_count: 2, pending_daily_count: 3, communications_unread_count: 4 },
    failure: 'Failed to load tab badges',
    words: 'own',
  },
  {
    name: 'fetchDailyQuiz',
    call: daily.fetchDailyQuiz,
    asks: 'GET /daily/quiz',
    reply: quiz,
    failure: DAILY,
    words: 'readable',
  },
  {
    name: 'fetchDailyStatus',
    call: daily.fetchDailyStatus,
    asks: 'GET /daily/status',
    reply: { enabled: true },
    failure: DAILY,
    words: 'readable',
  },
  {
    name: 'updateDailyQuiz',
    call: () => daily.updateDailyQuiz({ q1: 'Yes' }),
    asks: 'PUT /daily/quiz',
    sends: { answers: { q1: 'Yes' } },
    reply: quiz,
    failure: DAILY,
    words: 'readable',
  },
  {
    name: 'updateDailySettings',
    call: () => daily.updateDailySettings(false),
    asks: 'PUT /daily/settings',
    sends: { enabled: false },
    reply: { enabled: false, reliability: 'good' },
    failure: DAILY,
    words: 'readable',
  },
  {
    name: 'fetchDailyToday',
    call: () => daily.fetchDailyToday({ minAge: 20, maxAge: 0 }),
    asks: 'GET /daily/today?min_age=20',
    reply: { enabled: true, profile_ready: true, quiz_completed: true, next_batch_at: null, introductions: [] },
    failure: DAILY,
    words: 'readable',
  },
  {
    name: 'closeDailyIntroduction',
    call: () => daily.closeDailyIntroduction(4),
    asks: 'POST /daily/introductions/4/close',
    reply: {},
    gives: { match_id: null },
    failure: DAILY,
    words: 'readable',
  },
  {
    name: 'reachOutDailyIntroduction',
    call: () => daily.reachOutDailyIntroduction(4, 'Hi'),
    asks: 'POST /daily/introductions/4/reach-out',
    sends: { message: 'Hi' },
    reply: { match_id: null },
    failure: DAILY,
    words: 'readable',
  },
  {
    name: 'acceptDailyIntroduction',
    call: () => daily.acceptDailyIntroduction(4),
    asks: 'POST /daily/introductions/4/accept',
    reply: { match_id: 3 },
    failure: DAILY,
    words: 'readable',
  },
  {
    name: 'rejectDailyIntroduction',
    call: () => daily.rejectDailyIntroduction(4),
    asks: 'POST /daily/introductions/4/reject',
    reply: { match_id: null },
    failure: DAILY,
    words: 'readable',
  },
  {
    name: 'fetchMessages',
    call: () => messages.fetchMessages(3, { limit: 50, beforeId: 9 }),
    asks: 'GET /messages/3?limit=50&before_id=9',
    reply: [message],
    failure: 'Failed to load messages',
    words: 'own',
  },
  {
    name: 'fetchMessages since a message',
    call: () => messages.fetchMessages(3, { sinceId: 9, reactionsSince: 'T' }),
    asks: 'GET /messages/3?limit=200&since_id=9&reactions_since=T',
    reply: [message],
    failure: 'Failed to load messages',
    words: 'own',
  },
  {
    name: 'fetchMessages with reactions but no message to start from',
    call: () => messages.fetchMessages(3, { reactionsSince: 'T' }),
    asks: 'GET /messages/3?limit=200',
    reply: [],
    failure: 'Failed to load messages',
    words: 'own',
  },
  {
    name: 'fetchMessage',
    call: () => messages.fetchMessage(3, 9),
    asks: 'GET /messages/3/9',
    reply: message,
    failure: 'Failed to load message',
    words: 'own',
  },
  {
    name: 'sendMessageRest',
    call: () => messages.sendMessageRest(3, 'Hi', { client_id: 'local-1', reply_to_id: null, opener_id: undefined }),
    asks: 'POST /messages/3',
    sends: { body: 'Hi', client_id: 'local-1' },
    reply: message,
    failure: 'Send failed',
    waitsMs: 45_000,
  },
  {
    name: 'markRead',
    call: () => messages.markRead(3),
    asks: 'PATCH /messages/3/read',
    failure: 'Mark read failed',
    words: 'readable',
  },
  {
    name: 'deleteMessageRest',
    call: () => messages.deleteMessageRest(3, 9),
    asks: 'DELETE /messages/3/9',
    failure: 'Delete failed',
  },
  {
    name: 'setMessageReactionRest',
    call: () => messages.setMessageReactionRest(3, 9, 'x'),
    asks: 'PUT /messages/3/9/reaction',
    sends: { emoji: 'x' },
    reply: { reactions: [], reactions_changed_at: 'T' },
    failure: "We couldn't add your reaction. Please try again.",
    words: 'readable',
  },
  {
    name: 'clearMessageReactionRest',
    call: () => messages.clearMessageReactionRest(3, 9),
    asks: 'DELETE /messages/3/9/reaction',
    reply: { reactions: [], reactions_changed_at: 'T' },
    failure: "We couldn't remove your reaction. Please try again.",
    words: 'readable',
  },
  {
    name: 'fetchConversationOpeners',
    call: () => messages.fetchConversationOpeners(3),
    asks: 'GET /messages/3/openers',
    reply: { openers: [{ id: 1, text: 'Hi?', tone: 'curious' }] },
    failure: 'Failed to load openers',
    words: 'own',
  },
  {
    name: 'createChatImageUpload',
    call: () => messages.createChatImageUpload(),
    asks: 'POST /messages/image-uploads',
    sends: { mime_type: 'image/jpeg' },
    reply: session,
    failure: 'Failed to create upload session',
    timedOut: CHAT_IMAGE,
  },
  {
    name: 'cancelChatImageUpload',
    call: () => messages.cancelChatImageUpload(7),
    asks: 'DELETE /messages/image-uploads/7',
    failure: 'Image upload cleanup failed',
    timedOut: 'Cannot clean up the image right now. Check your connection and try again.',
  },
  {
    name: 'fetchCommunicationThreads',
    call: inbox.fetchCommunicationThreads,
    asks: 'GET /communications/threads',
    reply: [thread],
    failure: 'Failed to load inbox',
    words: 'readable',
  },
  {
    name: 'fetchCommunicationThread',
    call: () => inbox.fetchCommunicationThread(5),
    asks: 'GET /communications/threads/5',
    reply: { ...thread, messages: [], actions: [{ label: 'Open' }] },
    failure: 'Failed to load message',
    words: 'readable',
  },
  {
    name: 'markCommunicationThreadRead',
    call: () => inbox.markCommunicationThreadRead(5),
    asks: 'POST /communications/threads/5/read',
    failure: 'Failed to mark message read',
    words: 'readable',
  },
  {
    name: 'replyCommunicationThread',
    call: () => inbox.replyCommunicationThread(5, 'Hi', null, 'rudo'),
    asks: 'POST /communications/threads/5/reply',
    sends: { body: 'Hi' },
    reply: { ...thread, messages: [] },
    failure: 'Failed to send reply',
    words: 'readable',
  },
  {
    name: 'createSupportThread',
    call: () => inbox.createSupportThread('Help', 'Hi', 'staged/1', 'rudo'),
    asks: 'POST /communications/support',
    sends: { subject: 'Help', body: 'Hi', attachment_path: 'staged/1' },
    reply: { ...thread, messages: [] },
    failure: 'Failed to send message',
    words: 'readable',
  },
  {
    name: 'cancelCommunicationAttachmentFile',
    call: () => inbox.cancelCommunicationAttachmentFile('staged/1'),
    asks: 'POST /communications/attachments/cancel',
    sends: { attachment_path: 'staged/1' },
    failure: 'Failed to remove staged photo',
    words: 'readable',
  },
  {
    name: 'submitVerification',
    call: () => verification.submitVerification('https://media/s.jpg', { accountScope: 'rudo' }),
    asks: 'POST /verification',
    sends: { selfie_key: 'https://media/s.jpg' },
    reply: { status: 'approved' },
    failure: 'Verification failed',
  },
  {
    name: 'verifyEmail',
    call: () => email.verifyEmail('rudo@x.example', '1234'),
    asks: 'POST /auth/verify-email',
    sends: { email: 'rudo@x.example', code: '1234' },
    failure: 'Verification failed',
  },
  {
    name: 'resendVerification',
    call: () => email.resendVerification('rudo@x.example'),
    asks: 'POST /auth/resend-verification',
    sends: { email: 'rudo@x.example' },
    reply: { status: 'already_verified' },
    failure: 'Unable to resend verification code right now.',
    words: 'readable',
    harmless: { status: 'sent' },
  },
  {
    name: 'changeUnverifiedEmail',
    call: () => email.changeUnverifiedEmail('new@x.example'),
    asks: 'POST /auth/me/change-email',
    sends: { new_email: 'new@x.example' },
    reply: { email: 'new@x.example' },
    failure: 'Could not update email',
  },
  {
    name: 'getEmailVerificationStatus',
    call: email.getEmailVerificationStatus,
    asks: 'GET /auth/me/email-verification-status',
    reply: { ...verified, delivery: { status: 'bounced' }, support_review: { id: 1 } },
    failure: 'Unable to check email verification status.',
    words: 'readable',
  },
  {
    name: 'requestEmailVerificationSupportReview',
    call: email.requestEmailVerificationSupportReview,
    asks: 'POST /auth/me/email-verification-review-request',
    sends: { reason: 'delivery_problem', source: 'mobile_email_verification_screen' },
    reply: { email_verification: verified, message: 'We look at it.' },
    failure: 'Unable to request Support review right now.',
    words: 'readable',
    harmless: {},
  },
  {
    name: 'getPrivacyStatus',
    call: privacy.getPrivacyStatus,
    asks: 'GET /privacy/status',
    reply: { ...privacyStatus, later: 1 },
    failure: 'Failed to load privacy status',
    words: 'own',
  },
  {
    name: 'pauseAccount',
    call: () => privacy.pauseAccount('2w'),
    asks: 'POST /privacy/pause',
    sends: { duration: '2w' },
    reply: privacyStatus,
    failure: 'Pause failed',
  },
  {
    name: 'unpauseAccount',
    call: privacy.unpauseAccount,
    asks: 'POST /privacy/unpause',
    reply: privacyStatus,
    failure: 'Unpause failed',
  },
  {
    name: 'updatePrivacySettings',
    call: () => privacy.updatePrivacySettings({ show_location: false }),
    asks: 'PUT /privacy/settings',
    sends: { show_location: false },
    reply: privacyStatus,
    failure: 'Update failed',
    words: 'readable',
  },
  {
    name: 'getStealthStatus',
    call: privacy.getStealthStatus,
    asks: 'GET /subscriptions/stealth',
    reply: { enabled: true, stealth_until: null },
    failure: 'Failed to get stealth status',
    words: 'own',
  },
  {
    name: 'toggleStealth',
    call: () => privacy.toggleStealth(true),
    asks: 'POST /subscriptions/stealth',
    sends: { enabled: true },
    reply: { enabled: true },
    failure: 'Stealth toggle failed',
  },
  {
    name: 'syncBlockedRelationshipCache',
    call: safety.syncBlockedRelationshipCache,
    asks: 'GET /blocks/relationships',
    reply: { blocked_ids: [2, '3', 'x', null, 2], blocked_by_ids: [4] },
    gives: { blocked_ids: [2, 3], blocked_by_ids: [4], blocked_relationship_ids: [] },
    failure: 'Failed to load block list',
    words: 'readable',
  },
  {
    name: 'blockUser',
    call: () => safety.blockUser(2, ''),
    asks: 'POST /blocks',
    sends: { blocked_id: 2, reason: 'blocked_from_profile' },
    failure: 'Block failed',
  },
  {
    name: 'submitReport',
    call: () => safety.submitReport(2, 'spam', 'Ads'),
    asks: 'POST /reports',
    sends: { reported_id: 2, reason: 'spam', details: 'Ads' },
    reply: { status: 'already_reported' },
    gives: 'already_reported',
    failure: 'Report failed',
    harmless: 'submitted',
  },
  {
    name: 'submitFeedback',
    call: () => safety.submitFeedback('idea', 'Stickers', 'More'),
    asks: 'POST /feedback',
    sends: { category: 'idea', subject: 'Stickers', description: 'More' },
    failure: 'Failed to submit feedback',
  },
];

beforeAll(() => startPhoneWith());

beforeEach(async () => {
  jest.useFakeTimers();
  await clearSession();
  await saveSession(makeSession('rudo'));
});

afterEach(() => {
  jest.restoreAllMocks();
  jest.useRealTimers();
});

const refusal = (detail: unknown) => () => reply(400, { detail });

describe.each(endpoints)('$name', (endpoint) => {
  const { call, asks, sends, failure, words } = endpoint;
  const hasResult = 'reply' in endpoint;

  test('asks the service and reads its reply', async () => {
    const asked = playService(() => reply(200, endpoint.reply ?? {}));
    await expect(call()).resolves.toEqual('gives' in endpoint ? endpoint.gives : endpoint.reply);
    expect(`${asked[0]?.method} ${asked[0]?.path}`).toBe(asks);
    expect(asked[0]?.body && JSON.parse(String(asked[0].body))).toEqual(sends);
  });

  test('fails with words for the member', async () => {
    playService(refusal('No more today.'));
    await expect(call()).rejects.toThrow(words === 'own' ? failure : 'No more today.');
    playService(refusal([{ msg: 'Too' }, { msg: 'long.' }]));
    await expect(call()).rejects.toThrow(words === 'readable' ? 'Too long.' : failure);
  });

  test('survives a reply that is no JSON', async () => {
    playService(() => reply(200, '<html>'));
    const outcome = call();
    if ('harmless' in endpoint) await expect(outcome).resolves.toEqual(endpoint.harmless);
    else if (hasResult) await expect(outcome).rejects.toThrow(failure);
    else await expect(outcome).resolves.toBeUndefined();
  });

  test('gives up in time', async () => {
    const asked = playService(silence);
    const outcome = call().catch((error: Error) => [error.message, Date.now() - (asked[0]?.at ?? 0)]);
    await jest.advanceTimersByTimeAsync(60_000);
    expect(await outcome).toEqual([endpoint.timedOut ?? TIMED_OUT, endpoint.waitsMs ?? 15_000]);
  });
});
