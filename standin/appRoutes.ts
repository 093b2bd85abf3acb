import { accountStatus } from './accountRoutes';
import { dailyQuiz, dailyStatus } from './dailyRoutes';
import { textField } from './fields';
import { memberRoute, openRoute, type Route } from './http';
import { badgeCounts } from './matchRoutes';
import { privacyStatus } from './privacyRoutes';
import { statusBundle } from './profileRoutes';
import { ownProfile } from './profileViews';
import { blockedRelationships } from './safetyRoutes';
import { timeNow } from './world';

const CHECK_AFTER_SECONDS = 3600;

export const appRoutes: readonly Route[] = [
  openRoute('GET', '/app/update-status', () => ({
    urgent: false,
    behind: false,
    known: true,
    check_after_seconds: CHECK_AFTER_SECONDS,
    build_requirement: null,
  })),
  openRoute('POST', '/app/notification-opened', ({ body }) => {
    textField(body, 'nid');
    return undefined;
  }),
  /** All that the first screens need, in one answer. */
  memberRoute('GET', '/app/bootstrap', ({ world, member }) => ({
    auth: accountStatus(member),
    ...(member.profile.status !== 'none' && { profile: ownProfile(world, member) }),
    profile_status: statusBundle(member),
    privacy: privacyStatus(member),
    matching_badges: badgeCounts(world, member),
    daily_quiz: dailyQuiz(member),
    daily_summary: dailyStatus(member),
    blocks: blockedRelationships(world, member),
  })),
  memberRoute('POST', '/app/foreground-heartbeat', ({ member }) => {
    member.lastActive = timeNow();
    return { status: 'ok' };
  }),
  memberRoute('POST', '/app/client-build', () => ({ recorded: true })),
];
