/*
 * Lets a signed-in member confirm an email address, ask for the code again, change the address or
 * ask for support. The handlers share the member's `mail` record and two separate flags, one for
 * the address and one for the account. emailStatus turns these into the status that the app reads,
 * so a change made by one call shows up in the next status.
 */
import { textField } from './fields';
import { memberRoute, Refusal, type Route } from './http';
import type { Member } from './members';
import type { World } from './world';

const TROUBLE = ['bounced', 'failed', 'suppressed'];

function emailStatus({ email, emailVerified, accountVerified, mail }: Member) {
  // A verified account reports no delivery problem, even when the last mail bounced.
  const hasTrouble = !accountVerified && TROUBLE.includes(mail.delivery);
  return {
    email,
    email_verified: emailVerified,
    phone_verified: false,
    account_verified: accountVerified,
    delivery_problem: hasTrouble,
    delivery: { status: mail.delivery, id: mail.deliveryId, provider_email_id: `mail-${mail.deliveryId}` },
    recovery_actions: { verify_by_face: true, change_email: true, request_support_review: !mail.reviewRequested },
    support_review: mail.reviewRequested ? { status: 'pending' } : null,
    message: hasTrouble ? "We couldn't deliver mail to this address." : null,
  };
}

function sendCode(world: World, member: Member): void {
  // No new code is made: only the delivery id changes, and the code in `mail.code` stays valid.
  member.mail.deliveryId = world.nextId();
}

function changeEmail(world: World, member: Member, email: string) {
  // The member's own address passes this check, but submitting it again still clears
  // `emailVerified`. The comparison is exact, so `email` must arrive trimmed and in lower case, as
  // the route below passes it.
  if (world.members.some((other) => other !== member && other.email === email)) {
    throw new Refusal(409, 'This email is already registered.');
  }
  member.email = email;
  member.emailVerified = false;
  // A new address is a new chance: the trouble belonged to the old one.
  Object.assign(member.mail, { delivery: 'delivered', reviewRequested: false });
  sendCode(world, member);
  return { email };
}

export const emailRoutes: readonly Route[] = [
  memberRoute('GET', '/auth/me/email-verification-status', ({ member }) => emailStatus(member)),
  memberRoute('POST', '/auth/verify-email', ({ member, body }) => {
    // Only the typed address is put in lower case, so the stored one must be in lower case
    // already.
    const isCurrent = textField(body, 'email').trim().toLowerCase() === member.email;
    if (!isCurrent || textField(body, 'code').trim() !== member.mail.code) {
      throw new Refusal(400, 'Invalid or expired code. Please try again.');
    }
    member.emailVerified = true;
    member.accountVerified = true;
    return { status: 'verified' };
  }),
  memberRoute('POST', '/auth/resend-verification', ({ world, member }) => {
    // Looks at the address, not the account: after a change of email, a verified account can still
    // ask for a code.
    if (member.emailVerified) return { status: 'already_verified' };
    sendCode(world, member);
    return { status: 'sent' };
  }),
  memberRoute('POST', '/auth/me/change-email', ({ world, member, body }) =>
    changeEmail(world, member, textField(body, 'new_email').trim().toLowerCase()),
  ),
  memberRoute('POST', '/auth/me/email-verification-review-request', ({ member }) => {
    // Set before the status is built, so that the answer already shows the review as pending.
    member.mail.reviewRequested = true;
    return {
      email_verification: emailStatus(member),
      message: "Your request is in the Support review queue. We'll update your account after review.",
    };
  }),
];
