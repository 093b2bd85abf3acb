import { ApiError, detailOr, rawDetailOr } from '../requests/apiErrors';
import { anything, flag, or, type Read, recordOf, text, textOrNumber } from '../requests/replyShapes';
import { askService, tellService } from '../requests/serviceCalls';

export const verifyEmail = (email: string, code: string): Promise<void> =>
  tellService('/auth/verify-email', {
    method: 'POST',
    body: { email, code },
    failure: rawDetailOr('Verification failed'),
  });

const resendResult = recordOf({ status: or(text, 'sent') });

/** "already_verified" when the account needs no code; anything else means that a new one is on its way. */
export const resendVerification = (email: string): Promise<Read<typeof resendResult>> =>
  askService('/auth/resend-verification', {
    method: 'POST',
    body: { email },
    failure: detailOr('Unable to resend verification code right now.'),
    read: or(resendResult, { status: 'sent' }),
  });

const changedEmail = recordOf({ email: text });

/** Gives the address that the account now has. */
export const changeUnverifiedEmail = (newEmail: string): Promise<Read<typeof changedEmail>> =>
  askService('/auth/me/change-email', {
    method: 'POST',
    body: { new_email: newEmail },
    failure: rawDetailOr('Could not update email'),
    read: changedEmail,
  });

const verifiedFlags = { account_verified: flag, email_verified: flag, phone_verified: flag };

const emailVerificationStatus = recordOf(
  {},
  {
    ...verifiedFlags,
    email: text,
    /** The latest mail could not be delivered. */
    delivery_problem: flag,
    delivery: recordOf({}, { status: text, id: textOrNumber, provider_email_id: text }),
    /** What the member may try; absent means allowed. */
    recovery_actions: recordOf({}, { verify_by_face: flag, change_email: flag, request_support_review: flag }),
    /** Set while a review by Support is under way. */
    support_review: anything,
    message: text,
  },
);

export type EmailVerificationStatus = Read<typeof emailVerificationStatus>;

const CHECK_FAILED = 'Unable to check email verification status.';

export const getEmailVerificationStatus = (): Promise<EmailVerificationStatus> =>
  askService('/auth/me/email-verification-status', {
    failure: detailOr(CHECK_FAILED),
    read: emailVerificationStatus,
  });

const supportReview = recordOf({}, { email_verification: emailVerificationStatus, message: text });

type SupportReview = Read<typeof supportReview>;

export const requestEmailVerificationSupportReview = (): Promise<SupportReview> =>
  askService('/auth/me/email-verification-review-request', {
    method: 'POST',
    body: { reason: 'delivery_problem', source: 'mobile_email_verification_screen' },
    failure: detailOr('Unable to request Support review right now.'),
    read: or(supportReview, {}),
  });

const verifiedRecord = recordOf({}, verifiedFlags);

type VerifiedFlags = Read<typeof verifiedRecord>;

/** Asks the profile where the status can't be had: it knows them as well. */
async function fetchVerifiedFlags(): Promise<VerifiedFlags> {
  try {
    return await getEmailVerificationStatus();
  } catch {
    return askService('/profiles/me', { failure: detailOr(CHECK_FAILED), read: verifiedRecord }).catch((error) => {
      if (error instanceof ApiError && error.status) return {};
      throw error;
    });
  }
}

export async function checkAccountVerified(): Promise<boolean> {
  const { account_verified, email_verified } = await fetchVerifiedFlags();
  return account_verified ?? email_verified ?? false;
}

export async function checkEmailVerified(): Promise<boolean> {
  return (await fetchVerifiedFlags()).email_verified ?? false;
}
