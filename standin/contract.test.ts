/** Every function that the app calls the service with, against the local service: both must speak the same protocol. */

import { writeCacheFile } from '../src/device/files.web';
import { startPhoneWith } from '../src/device/storeLab.web';
import * as account from '../src/services/accountApi';
import { fetchAppBootstrap } from '../src/services/appBootstrap';
import * as daily from '../src/services/dailyApi';
import * as email from '../src/services/emailApi';
import * as inbox from '../src/services/inboxApi';
import * as matching from '../src/services/matchingApi';
import * as messages from '../src/services/messagesApi';
import * as photos from '../src/services/photoApi';
import * as privacy from '../src/services/privacyApi';
import * as profile from '../src/services/profileApi';
import * as safety from '../src/services/safetyApi';
import { saveSession } from '../src/services/sessionStore';
import { loginUser } from '../src/services/signInCalls';
import * as verification from '../src/services/verificationApi';
import { plantSeed, SEED_PASSWORD } from './seeds';
import { type Standin, startStandin } from './server';

let standin: Standin;
const show: string[] = [];

async function tryIt(name: string, call: () => Promise<unknown>): Promise<any> {
  try {
    const value = await call();
    show.push(`ok   ${name}: ${JSON.stringify(value)?.slice(0, 230)}`);
    return value;
  } catch (error) {
    show.push(`FAIL ${name}: ${(error as Error).message} ${JSON.stringify(error)}`);
    return null;
  }
}

test('all', async () => {
  process.env.NODE_TLS_REJECT_UNAUTHORIZED = '0';
  await startPhoneWith();
  standin = await startStandin({ world: plantSeed('harare'), port: 0 });
  const real = globalThis.fetch;
  globalThis.fetch = (input, init) => real(String(input).replace(/^https?:\/\/[^/]+/, standin.origin), init);
  const member = standin.world.members[0];
  await saveSession(await loginUser(member?.email ?? '', SEED_PASSWORD));
  const uri = await writeCacheFile(
    'x',
    'jpg',
    new Blob([new Uint8Array([255, 216, 255, 224, 1, 2, 3])], { type: 'image/jpeg' }),
  );

  await tryIt('bootstrap', fetchAppBootstrap);
  await tryIt('status', account.getAccountStatus);
  await tryIt('push', () => account.registerPushToken('t', 1));
  await tryIt('unpush', () => account.unregisterPushToken('t'));
  await tryIt('heartbeat', account.sendForegroundHeartbeat);
  await tryIt('build', () =>
    account.sendClientBuildReport({
      surface: 'android_apk',
      version: '1',
      build: 1,
      update_id: null,
      runtime: '1',
      device_maker: null,
      device_model: null,
    }),
  );
  await tryIt('location', () => account.updateCurrentLocation(-17.8, 31));
  await tryIt('appeal', () => account.submitAppeal('Sorry'));
  await tryIt('recovery', () => account.saveUsernameRecoverySetup('0771234567', 'a phrase of some words'));
  await tryIt('referrals', account.getReferralsMe);
  await tryIt('insights', account.getPremiumInsights);
  await tryIt('me', profile.fetchMyProfile);
  await tryIt('me sync', () => profile.fetchMyProfileForSync());
  const page = await tryIt('feed', () => matching.fetchFeed(50, null, 5, [], { minAge: 18, maxAge: 90 }));
  const [a, b, c, d] = page?.profiles ?? [];
  await tryIt('profile', () => profile.fetchProfile(a?.user_id ?? 2));
  await tryIt('no profile', () => profile.fetchProfile(99999));
  await tryIt('prefs', () => profile.updateDatingPreferences(['Men']));
  await tryIt('gender', () => profile.updateProfileGender('Woman'));
  await tryIt('visibility', () => profile.updateProfileVisibility({ show_religion: false }));
  await tryIt('draft', () => profile.saveOnboardingDraftStep(2, { name: 'Tendai' }));
  const mine = await tryIt('photos', photos.fetchMyPhotos);
  const session = await tryIt('photo session', () => photos.createMyPhotoUpload());
  if (session) {
    await tryIt('finalize early', () => photos.finalizeMyPhotoUpload(session.upload_id));
    const put = await fetch(session.upload_url, {
      method: 'PUT',
      body: new Uint8Array([255, 216, 255, 1]),
      headers: { 'content-type': 'image/jpeg', 'x-upsert': 'false' },
    });
    show.push(`put ${put.status}`);
    await tryIt('finalize', () => photos.finalizeMyPhotoUpload(session.upload_id));
    const other = await tryIt('photo session 2', () => photos.createMyPhotoUpload());
    if (other) await tryIt('cancel', () => photos.cancelMyPhotoUpload(other.upload_id));
    if (other) await tryIt('cancel again', () => photos.cancelMyPhotoUpload(other.upload_id));
  }
  const added = await tryIt('multipart', () => photos.uploadMyPhoto(uri));
  await tryIt('primary', () => photos.makeMyPhotoPrimary(mine?.[1]?.id));
  await tryIt('delete photo', () => photos.deleteMyPhoto(added?.id ?? mine?.[1]?.id));
  await tryIt('register url', () => photos.registerPhotoUrl(mine?.[0]?.url));
  const swipe = await tryIt('swipe', () => matching.sendSwipe(a?.user_id, 'pass'));
  await tryIt('undo', () => matching.undoSwipe(swipe?.swipe_id));
  const pair = await tryIt('pair', () => matching.sendPairChoice(b?.user_id, c?.user_id, b?.user_id));
  await tryIt('undo pair', () => matching.undoPairChoice(pair?.swipe_ids));
  const liked = await tryIt('liked you', matching.fetchLikedYou);
  await tryIt('liked', matching.fetchLikedProfiles);
  const reach = await tryIt('reach out', () => matching.createGoldReachOut(d?.user_id ?? c?.user_id, 'Hi', 'c1'));
  await tryIt('reach out again', () => matching.createGoldReachOut(d?.user_id ?? c?.user_id, 'Hi', 'c9'));
  await tryIt('reach out record', () => matching.fetchGoldReachOut(reach?.reach_out_id));
  const gold = liked?.likes.filter((like: any) => like.gold_reach_out_id) ?? [];
  await tryIt('reply reach out', () => matching.replyToGoldReachOut(gold[0]?.gold_reach_out_id, 'Yes', 'c2'));
  await tryIt('decline', () => matching.declineGoldReachOut(gold[1]?.gold_reach_out_id ?? 0));
  const matches = await tryIt('matches', matching.fetchMatchesHydrated);
  await tryIt('matches plain', matching.fetchMatches);
  await tryIt('delta', () => matching.fetchMatchSummaryDelta('2020-01-01T00:00:00Z', [1, 2, 999]));
  await tryIt('badges', matching.fetchMatchingBadgeCounts);
  matching.invalidateMatchingBadgeCountsCache();
  await tryIt('badges', matching.fetchMatchingBadgeCounts);
  const quiz = await tryIt('quiz', daily.fetchDailyQuiz);
  await tryIt('daily status', daily.fetchDailyStatus);
  await tryIt('answer quiz', () =>
    daily.updateDailyQuiz(Object.fromEntries((quiz?.questions ?? []).map((q: any) => [q.id, q.options[0]]))),
  );
  await tryIt('settings', () => daily.updateDailySettings(true));
  const today = await tryIt('today', () => daily.fetchDailyToday({ minAge: 18, maxAge: 60 }));
  const [i1, i2] = today?.introductions ?? [];
  await tryIt('reach daily', () => daily.reachOutDailyIntroduction(i1?.id, 'Hello there'));
  await tryIt('close daily', () => daily.closeDailyIntroduction(i2?.id));
  const incoming = await tryIt('incoming', daily.fetchIncomingDailyIntroductions);
  await tryIt('accept', () => daily.acceptDailyIntroduction(incoming?.[0]?.id));
  await tryIt('reject', () => daily.rejectDailyIntroduction(incoming?.[1]?.id));
  const m = matches?.[0]?.match_id;
  const list = await tryIt('messages', () => messages.fetchMessages(m, { limit: 3 }));
  await tryIt('message', () => messages.fetchMessage(m, list?.[0]?.id));
  const sent = await tryIt('send', () => messages.sendMessageRest(m, 'Hi', { client_id: 'l1' }));
  await tryIt('send again', () => messages.sendMessageRest(m, 'Hi', { client_id: 'l1' }));
  await tryIt('since', () => messages.fetchMessages(m, { sinceId: sent?.id, reactionsSince: '2020-01-01T00:00:00Z' }));
  await tryIt('read', () => messages.markRead(m));
  await tryIt('react', () => messages.setMessageReactionRest(m, list?.[0]?.id, messages.CHAT_REACTION_EMOJIS[0] ?? ''));
  await tryIt('unreact', () => messages.clearMessageReactionRest(m, list?.[0]?.id));
  await tryIt('delete message', () => messages.deleteMessageRest(m, sent?.id));
  await tryIt('openers', () => messages.fetchConversationOpeners(m));
  await tryIt('no match', () => messages.fetchMessages(99999));
  const image = await tryIt('chat image', () => messages.createChatImageUpload());
  await tryIt('cancel chat image', () => messages.cancelChatImageUpload(image?.upload_id));
  await tryIt('cancel chat image again', () => messages.cancelChatImageUpload(image?.upload_id));
  await tryIt('chat file', () => messages.uploadChatImageFile(uri));
  const threads = await tryIt('threads', inbox.fetchCommunicationThreads);
  await tryIt('thread', () => inbox.fetchCommunicationThread(threads?.[0]?.id));
  await tryIt('thread read', () => inbox.markCommunicationThreadRead(threads?.[0]?.id));
  const staged = await tryIt('stage', () => inbox.uploadCommunicationAttachmentFile(uri));
  const support = await tryIt('support', () => inbox.createSupportThread('Help', 'Hi', staged?.attachment_path));
  await tryIt('reply', () => inbox.replyCommunicationThread(support?.id, 'Thanks'));
  const staged2 = await tryIt('stage', () => inbox.uploadCommunicationAttachmentFile(uri));
  await tryIt('unstage', () => inbox.cancelCommunicationAttachmentFile(staged2?.attachment_path));
  const checked = await tryIt('precheck', () => verification.precheckVerificationSelfieAndInvalidate(uri));
  await tryIt('upload selfie', () => verification.uploadVerificationSelfie(uri));
  await tryIt('submit selfie', () => verification.submitVerificationSelfie(uri));
  await tryIt('submit', () => verification.submitVerification(checked?.url));
  await tryIt('verifications', () => verification.getVerificationStatus());
  await tryIt('email status', email.getEmailVerificationStatus);
  await tryIt('resend', () => email.resendVerification(member?.email ?? ''));
  await tryIt('verify wrong', () => email.verifyEmail(member?.email ?? '', '000'));
  await tryIt('review', email.requestEmailVerificationSupportReview);
  await tryIt('verified', email.checkAccountVerified);
  await tryIt('change email', () => email.changeUnverifiedEmail('new@x.example'));
  await tryIt('privacy', privacy.getPrivacyStatus);
  await tryIt('pause', () => privacy.pauseAccount('1w'));
  await tryIt('unpause', privacy.unpauseAccount);
  await tryIt('settings', () => privacy.updatePrivacySettings({ show_location: false }));
  await tryIt('stealth', privacy.getStealthStatus);
  await tryIt('stealth on', () => privacy.toggleStealth(true));
  await tryIt('blocks', safety.syncBlockedRelationshipCache);
  await tryIt('block', () => safety.blockUser(c?.user_id));
  await tryIt('blocks', safety.syncBlockedRelationshipCache);
  await tryIt('report', () => safety.submitReport(a?.user_id, 'spam', 'Ads'));
  await tryIt('report again', () => safety.submitReport(a?.user_id, 'spam', 'Ads'));
  await tryIt('report nobody', () => safety.submitReport(null, 'spam', 'Ads'));
  await tryIt('feedback', () => safety.submitFeedback('idea', 'Stickers', 'More'));
  await tryIt('unmatch', () => matching.unmatchUser(m));
  await tryIt('logout', () => account.logoutOnServer({ pushToken: 't' }));
  await standin.close();
  require('node:fs').writeFileSync('/tmp/contract.txt', show.join('\n'));
}, 60000);
