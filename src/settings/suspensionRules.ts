import { SUPPORT_EMAIL } from '../config';
import type { AccountStatus } from '../services/session/accountStatus';
import type { IconName } from '../ui/Icon';

export const APPEAL_MIN_LENGTH = 10;
export const APPEAL_LIMIT = 2_000;

type Kind = 'suspended' | 'banned' | 'unavailable';

const KINDS: Readonly<
  Record<Kind, { icon: IconName; tone: 'danger' | 'gold'; title: string; text: string; subject: string }>
> = {
  suspended: {
    icon: 'warning',
    tone: 'gold',
    title: 'Account Suspended',
    text: 'Your account has been temporarily suspended. During this time, you cannot use Livoza.',
    subject: 'Account Suspension Appeal',
  },
  banned: {
    icon: 'ban',
    tone: 'danger',
    title: 'Account Banned',
    text: 'Your account has been permanently banned due to repeated violations of our community guidelines.',
    subject: 'Account Ban Appeal',
  },
  unavailable: {
    icon: 'lock-closed',
    tone: 'danger',
    title: 'Account unavailable',
    text: "This account can't be used right now. If you think this is a mistake, contact our support team and we'll help.",
    subject: 'Account unavailable',
  },
};

const kindOf = ({ status }: AccountStatus): Kind =>
  status === 'banned' || status === 'unavailable' ? status : 'suspended';

/** The phone met the lock itself: the service tells no more, and takes no appeal. */
export const isLocked = (status: AccountStatus): boolean =>
  status.status === 'unavailable' || status.local_lock === true;

const toWords = (category: string): string =>
  category.replaceAll('_', ' ').replace(/(^|\s)\S/g, (start) => start.toUpperCase());

/** What the member reads: what happened, why, and what to do. */
export function describeSuspension(status: AccountStatus) {
  const kind = kindOf(status);
  const { subject, ...head } = KINDS[kind];
  const reasons = { suspended: status.suspension_reason, banned: status.ban_reason, unavailable: null };
  const supportEmail = status.support_email || SUPPORT_EMAIL;
  return {
    ...head,
    category: toWords(status.reason_category ?? ''),
    reason: reasons[kind],
    warning:
      kind !== 'banned' && status.suspension_count > 1
        ? `This is suspension #${status.suspension_count}. After 3 suspensions, your account will be permanently banned.`
        : null,
    guidance: isLocked(status)
      ? [
          {
            label: 'Next Action',
            text: 'Email our support team from the address on your account. You can also log out and sign in again later.',
          },
        ]
      : [
          {
            label: 'Review Window',
            text: status.expected_review_window || 'Appeals are usually reviewed within 24 to 48 hours.',
          },
          { label: 'Next Action', text: status.next_action || 'Submit an appeal or contact support for help.' },
        ],
    supportEmail,
    mailLink: `mailto:${supportEmail}?subject=${encodeURIComponent(subject)}`,
  };
}
