/*
 * Answers the selfie checks by setting flags on the member, with an outcome taken from
 * world.checks and not from the picture. The selfie routes store the picture first, then hand the
 * check as a function to answerWhenReady, which runs it at once or leaves it to a job. The app
 * asks for a job's result at the address it was given.
 */
import { idOf, textField } from './fields';
import { formFile } from './forms';
import { type Answer, type MemberCall, memberRoute, Refusal, type Route } from './http';
import { jobOutcome, refuseFailedSelfie, startJob } from './jobs';
import type { Member } from './members';
import { pictureUrl } from './profileViews';
import { keepPicture } from './uploads';
import type { World } from './world';

/** The check before onboarding, or in place of an email code: is there a face at all? */
function precheck(world: World, member: Member, url: string) {
  // Comes before the flags: if it throws, the member stays as they were.
  refuseFailedSelfie(world);
  member.faceVerified = true;
  member.accountVerified = true;
  member.profileVerificationPrechecked = true;
  return {
    url,
    face_detected: true,
    profile_verification_prechecked: true,
    account_face_verified: true,
    username_recovery_setup_completed: member.recoverySetupCompleted,
    message: 'Selfie check passed.',
  };
}

/** The comparison with the profile's photos, which gives the verified badge. */
function verify(world: World, member: Member) {
  refuseFailedSelfie(world);
  member.faceVerified = true;
  member.profileVerificationPrechecked = true;
  // Only "pending" leaves the badge waiting; any other setting that gets this far, "held"
  // included, ends as "approved". The two flags above are set in either case.
  member.verification = world.checks.selfie === 'pending' ? 'pending' : 'approved';
  return { status: member.verification };
}

/** Answers at once, or with a job when the app said that it can wait. */
function answerWhenReady({ world, headers }: MemberCall, work: () => Record<string, unknown>): Answer {
  // Without the header, or with any other value in it, the check runs within this request.
  if (headers.prefer !== 'respond-async') return work();
  // The work is passed on uncalled, so the member's flags don't change here.
  const { id } = startJob(world, work);
  return { job_id: id, status: 'processing', status_url: `/verification/analysis-jobs/${id}` };
}

const selfieUrl = ({ world, headers, raw }: MemberCall): string =>
  pictureUrl(world, keepPicture(world, formFile(headers, raw)));

export const verificationRoutes: readonly Route[] = [
  memberRoute('POST', '/verification/precheck-selfie', (call) => {
    // Stored outside the work, while the request is at hand; a job that finishes later still
    // answers with this address.
    const url = selfieUrl(call);
    return answerWhenReady(call, () => precheck(call.world, call.member, url));
  }),
  memberRoute('POST', '/verification/submit-selfie', (call) => {
    // The picture is kept, but its address isn't part of this answer.
    selfieUrl(call);
    return answerWhenReady(call, () => verify(call.world, call.member));
  }),
  memberRoute('POST', '/verification/upload-selfie', (call) => ({ url: selfieUrl(call) })),
  memberRoute('POST', '/verification', (call) => {
    textField(call.body, 'selfie_key');
    return answerWhenReady(call, () => verify(call.world, call.member));
  }),
  memberRoute('GET', '/verification/me', ({ member }) =>
    member.verification === 'none' ? [] : [{ status: member.verification }],
  ),
  memberRoute('GET', '/verification/analysis-jobs/:id', ({ world, params }) => {
    const job = world.jobs.find(({ id }) => id === idOf(params.id));
    if (!job) throw new Refusal(404, 'Analysis job not found');
    // Worked out anew at each request, so the app can ask repeatedly until the job is done.
    return { job_id: job.id, ...jobOutcome(world, job) };
  }),
];
