import type { EmailVerificationStatus } from '../services/api/emailApi';

export type EmailVerificationMethod = 'email' | 'phone' | 'face';

export const CODE_LENGTH = 6;

/** What the member typed or pasted, without the blanks and dashes of a mail. */
export const toCode = (text: string): string => text.replace(/[^0-9]/g, '').slice(0, CODE_LENGTH);

/** How the account got verified; null while it isn't. */
export function verifiedBy(status: EmailVerificationStatus): EmailVerificationMethod | null {
  if (!status.account_verified) return null;
  if (status.email_verified) return 'email';
  return status.phone_verified ? 'phone' : 'face';
}

const UNDELIVERABLE = new Set(['bounced', 'failed', 'suppressed']);

/** Names the trouble for which the selfie check opens by itself; null when there is none. */
export function selfieSwitchKey(status: EmailVerificationStatus): string | null {
  const { email = '', delivery, delivery_problem, recovery_actions } = status;
  const outcome = delivery?.status?.trim().toLowerCase() ?? '';
  if (!delivery_problem || !UNDELIVERABLE.has(outcome) || recovery_actions?.verify_by_face === false) return null;
  return [email, delivery?.id || delivery?.provider_email_id || '', outcome].join(':');
}

export const IN_REVIEW = "Your request is in the Support review queue. We'll update your account after review.";

interface EmailVerificationFacts {
  /** The account's address as the shell knows it. */
  email: string;
  canUseSelfie: boolean;
  status: EmailVerificationStatus | null;
  resendFailed: boolean;
  /** The member left the news of the review for the code. */
  backToCode: boolean;
}

export interface EmailVerificationView {
  address: string;
  reviewRequested: boolean;
  canChangeEmail: boolean;
  canRequestReview: boolean;
  canUseSelfie: boolean;
  /** Whether the help stands in place of the code form, or below it. */
  help: 'instead' | 'below' | null;
  helpText: string;
}

export function viewEmailVerification(facts: EmailVerificationFacts): EmailVerificationView {
  const { status, resendFailed, backToCode } = facts;
  const reviewRequested = Boolean(status?.support_review);
  const actions = status?.recovery_actions;
  const helpInstead = (Boolean(status?.delivery_problem) || reviewRequested) && !backToCode;
  const helpBelow = resendFailed || (reviewRequested && backToCode);
  return {
    address: facts.email.trim() || status?.email?.trim() || '',
    reviewRequested,
    canChangeEmail: actions?.change_email !== false,
    canRequestReview: actions?.request_support_review !== false,
    canUseSelfie: facts.canUseSelfie && actions?.verify_by_face !== false,
    help: helpInstead ? 'instead' : helpBelow ? 'below' : null,
    helpText: helpTextOf(status),
  };
}

function helpTextOf(status: EmailVerificationStatus | null): string {
  if (status?.support_review) return IN_REVIEW;
  if (status?.delivery_problem) return 'Use a selfie check or change your email.';
  return (
    status?.message ||
    'Change your email first if this address is wrong. If it still will not receive mail, Support can review it.'
  );
}
