import { setPassword } from './authRoutes';
import { textField } from './fields';
import { memberRoute, Refusal, type Route } from './http';
import { likesReceived } from './likeRoutes';
import { cutSockets } from './live';
import type { Member } from './members';
import { endMatch, matchesOf } from './relations';
import type { World } from './world';

const WEEK_MS = 7 * 86_400_000;

/** An account's standing, as the gates of the app read it. */
export const accountStatus = (member: Member) => ({
  status: member.status,
  suspension_reason: member.status === 'suspended' ? member.statusReason : null,
  ban_reason: member.status === 'banned' ? member.statusReason : null,
  suspended_at: member.status === 'suspended' ? member.lastActive : null,
  banned_at: member.status === 'banned' ? member.lastActive : null,
  suspension_count: member.status === 'suspended' ? 1 : 0,
  has_pending_appeal: member.appeals.some(({ status }) => status === 'pending'),
  appeal_history: member.appeals,
  support_email: 'support@livoza.example',
  reason_category: member.status === 'active' ? null : 'community_guidelines',
  expected_review_window: 'Appeals are usually reviewed within 24 to 48 hours.',
  next_action: 'Submit an appeal or contact support for help.',
  email_verified: member.emailVerified,
  phone_verified: false,
  account_verified: member.accountVerified,
  requires_email_verification: !member.accountVerified,
  username_recovery_setup_completed: member.recoverySetupCompleted,
});

function insights(world: World, member: Member) {
  const weekAgo = new Date(Date.now() - WEEK_MS).toISOString();
  const likes = likesReceived(world, member).filter(({ at }) => at > weekAgo).length;
  const matches = matchesOf(world, member.id).filter(({ at }) => at > weekAgo).length;
  const { bio, prompts } = member.profile;
  const tips = [
    ...(member.photos.length < 4 ? ['Add a photo that shows what you love doing.'] : []),
    ...(bio.length < 80 ? ['Tell a little more about yourself in your bio.'] : []),
    ...(prompts.length < 3 ? ['Answer one more prompt: it gives people a reason to write.'] : []),
  ];
  return {
    weekly_visibility: {
      incoming_likes_7d: likes,
      matches_7d: matches,
      profile_score: `${100 - tips.length * 12}%`,
      summary: likes > 0 ? 'Your profile is getting noticed this week.' : 'A fresh photo often brings new likes.',
    },
    priority_window_label: member.verification === 'approved' ? 'Priority in For You' : 'Standard visibility',
    optimization_prompts: tips,
  };
}

export const accountRoutes: readonly Route[] = [
  memberRoute('GET', '/auth/me/status', ({ member }) => accountStatus(member)),
  memberRoute('POST', '/auth/me/appeal', ({ world, member, body }) => {
    if (member.status === 'active') throw new Refusal(400, 'Your account is active.');
    if (member.appeals.some(({ status }) => status === 'pending')) {
      throw new Refusal(409, 'You already have an appeal under review.');
    }
    member.appeals.push({ id: world.nextId(), status: 'pending', reason: textField(body, 'reason') });
    return { status: 'pending' };
  }),
  memberRoute('POST', '/auth/push-token', ({ body }) => {
    textField(body, 'push_token');
    return { status: 'ok' };
  }),
  memberRoute('POST', '/auth/push-token/remove', () => ({ status: 'ok' })),
  memberRoute('POST', '/account/change-password', ({ world, member, body }) => {
    if (!member.password) {
      throw new Refusal(400, 'This account uses social login. Use forgot password to create a password first.');
    }
    if (textField(body, 'current_password') !== member.password)
      throw new Refusal(400, 'Current password is incorrect.');
    return setPassword(world, member, textField(body, 'new_password'));
  }),
  memberRoute('DELETE', '/account/me', ({ world, member }) => {
    for (const match of matchesOf(world, member.id)) endMatch(world, match);
    world.members.splice(world.members.indexOf(member), 1);
    cutSockets(world, member.id);
    return undefined;
  }),
  memberRoute('GET', '/referrals/me', ({ world, member }) => {
    const code = `${member.profile.name.slice(0, 6).toUpperCase()}${member.id}`;
    const link = `${world.origin}/phone?ref=${code}`;
    return { enabled: true, code, link, invited_count: 3, qualified_count: 1, rewarded_count: 1 };
  }),
  memberRoute('GET', '/subscriptions/premium-insights', ({ world, member }) => insights(world, member)),
];
