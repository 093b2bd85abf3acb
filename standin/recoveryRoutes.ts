/*
 * Offers two ways back into an account, both of which end in `setPassword`. The first checks a
 * code held with the member's mail. The second compares a user name, contact, phrase and selfie
 * with what the member set up earlier, and hands out a token that the reset call then spends. That
 * comparison runs either within the call or as a job whose status the app polls.
 */
import { randomBytes } from 'node:crypto';
import type { JsonRecord } from '../src/services/jsonRecord';
import { setPassword } from './authRoutes';
import { textField } from './fields';
import { formFile, readForm } from './forms';
import { memberRoute, openRoute, Refusal, type Route } from './http';
import { jobOutcome, refuseFailedSelfie, startJob } from './jobs';
import type { Member } from './members';
import { type Job, memberWithId, type World } from './world';

const sameText = (one: string, other: string): boolean => one.trim().toLowerCase() === other.trim().toLowerCase();

/**
 * Used by both the verify and the reset call, so the code is checked again when the password is
 * set. An unknown address and a wrong code get the same refusal.
 */
function memberWithCode(world: World, body: JsonRecord): Member {
  // Only the given address is put in lower case, so the lookup counts on stored addresses being in
  // lower case already.
  const email = textField(body, 'email').trim().toLowerCase();
  const member = world.members.find((candidate) => candidate.email === email);
  if (!member || textField(body, 'code').trim() !== member.mail.code)
    throw new Refusal(400, 'Invalid or expired code.');
  return member;
}

function compareRecoverySelfie(world: World, texts: Readonly<Record<string, string>>) {
  refuseFailedSelfie(world);
  const member = world.members.find(({ username }) => username === texts.username?.trim().toLowerCase());
  const { contact = '', phrase = '' } = member?.recovery ?? {};
  // The contact may differ in case and outer spaces. The phrase is only trimmed, so its case
  // counts.
  const fits =
    member?.faceVerified && sameText(contact, texts.contact ?? '') && phrase === texts.recovery_phrase?.trim();
  // A mismatch and a selfie still pending share one answer, which does not tell which detail was
  // wrong.
  if (!fits || world.checks.selfie === 'pending') {
    return { status: 'manual_review', message: 'We could not match those details to a username account.' };
  }
  const token = randomBytes(24).toString('hex');
  world.recoveryTokens.set(token, member.id);
  return { status: 'selfie_matched', recovery_token: token };
}

function recoveryStatus(world: World, job: Job): Record<string, unknown> {
  // Unwraps a finished job, so a poll gives the same shape as the direct call; a failed one asks
  // for another try, and other states pass unchanged.
  const outcome = jobOutcome(world, job);
  if (outcome.status === 'completed') return outcome.result;
  return outcome.status === 'failed' ? { status: 'retry_required', message: outcome.error } : outcome;
}

export const recoveryRoutes: readonly Route[] = [
  // The answer is the same whether or not there is such an account.
  openRoute('POST', '/auth/forgot-password', ({ body }) => {
    textField(body, 'email');
    return { status: 'sent' };
  }),
  openRoute('POST', '/auth/verify-reset-code', ({ world, body }) => {
    memberWithCode(world, body);
    return { status: 'ok' };
  }),
  openRoute('POST', '/auth/reset-password', ({ world, body }) =>
    setPassword(world, memberWithCode(world, body), textField(body, 'new_password')),
  ),
  memberRoute('POST', '/auth/username/recovery-setup', ({ member, body }) => {
    member.recovery = { contact: textField(body, 'contact'), phrase: textField(body, 'recovery_phrase') };
    member.recoverySetupCompleted = true;
    return { username_recovery_setup_completed: true };
  }),
  openRoute('POST', '/auth/username/recovery-selfie', ({ world, headers, raw }) => {
    formFile(headers, raw, 'selfie');
    const { texts } = readForm(headers, raw);
    // Only a call that prefers an asynchronous answer gets a job; the work is the same either way.
    if (headers.prefer !== 'respond-async') return compareRecoverySelfie(world, texts);
    const { id, token } = startJob(world, () => compareRecoverySelfie(world, texts));
    return { status: 'processing', operation_token: token, status_url: `/auth/username/recovery-selfie/${id}` };
  }),
  openRoute('GET', '/auth/username/recovery-selfie/:id', ({ world, params, headers }) => {
    const job = world.jobs.find(({ id }) => String(id) === params.id);
    // A wrong operation token looks just like an unknown job.
    if (!job || job.token !== headers['x-recovery-operation-token']) throw new Refusal(404, 'Recovery not found');
    return recoveryStatus(world, job);
  }),
  openRoute('POST', '/auth/username/recovery-reset', ({ world, body }) => {
    const token = textField(body, 'recovery_token');
    // An unknown token falls back to id 0, which relies on no member having that id.
    const member = memberWithId(world, world.recoveryTokens.get(token) ?? 0);
    if (!member || !sameText(member.username ?? '', textField(body, 'username'))) {
      throw new Refusal(400, 'This recovery has expired. Please start again.');
    }
    setPassword(world, member, textField(body, 'new_password'));
    // Removed only after the password is set: if that throws, the member can try again with the
    // same token, and after success it cannot be used twice.
    world.recoveryTokens.delete(token);
    return { status: 'ok' };
  }),
];
