/*
 * Sends selfies for verification and reads how the member stands. A prechecked or submitted selfie
 * may be answered at once or with a job, which is then polled until it brings a result, fails or
 * runs out of time; only after that is the final shape checked. A finished submission drops the
 * cached verification status, so the next read asks the service again.
 */
import { pause } from '../pause';
import { cachedFetch } from '../requests/apiCache';
import { ApiError, detailOr, fixedText, rawDetailOr } from '../requests/apiErrors';
import { anything, flag, listOf, number, or, type Read, type Reader, recordOf, text } from '../requests/replyShapes';
import { askService, imageForm, readReply } from '../requests/serviceCalls';
import { forgetAccountGates, invalidateVerificationCache } from './statusBundle';

const verificationRecord = recordOf({ status: or(text, '') });

/** "approved", "pending" or another status. */
type VerificationRecord = Read<typeof verificationRecord>;

const JOBS = '/verification/analysis-jobs/';

/**
 * Nothing is converted: 8 passes, while "8" and 8.5 give undefined, which makes the record that
 * needs the field fail as a whole.
 */
const wholeNumber: Reader<number> = (value) => (Number.isInteger(value) ? number(value) : undefined);
/**
 * Limits polling to addresses below the job path. With any other address the reply isn't taken for
 * a job and is handed on as the final answer.
 */
const jobAddress: Reader<string> = (value) => (text(value)?.startsWith(JOBS) ? text(value) : undefined);

/** The service's word that it looks at the selfie later. */
const analysisJob = recordOf({ job_id: wholeNumber, status: text, status_url: jobAddress });

/**
 * The second group holds optional fields, so a job that is still running passes without a result
 * or an error.
 */
const analysisState = recordOf({ status: or(text, '') }, { result: anything, error: text });

const ANALYSIS_LIMIT_MS = 180_000;
/**
 * Each pause is a quarter longer than the last, up to the cap: 750, 938, 1173, 1466, 1833, then
 * 2000 for all that follow.
 */
const FIRST_DELAY_MS = 750;
const LONGEST_DELAY_MS = 2_000;

/** Gives the reply itself or, when the service answered with a job, what the job brings. */
async function awaitAnalysis(reply: unknown, accountScope?: string): Promise<unknown> {
  const job = analysisJob(reply);
  if (!job) return reply;
  const startedAt = Date.now();
  let delay = FIRST_DELAY_MS;
  // Tested before the pause, not after the reply, so the whole wait can exceed the limit by one
  // pause and one request.
  while (Date.now() - startedAt < ANALYSIS_LIMIT_MS) {
    await pause(delay);
    // Asks under the same account scope as the submission. A request that fails here rejects and
    // ends the polling at once.
    const { status, result, error } = await askService(job.status_url, {
      accountScope,
      failure: detailOr('Selfie analysis status could not be loaded'),
      read: analysisState,
    });
    // Without a result, "completed" is treated like any unfinished status and polling goes on.
    if (status === 'completed' && result) return result;
    if (status === 'failed' || status === 'skipped') {
      throw new Error(error?.trim() ? error : 'Selfie analysis could not be completed. Please try again.');
    }
    delay = Math.min(LONGEST_DELAY_MS, Math.round(delay * 1.25));
  }
  throw new Error('Selfie analysis is taking longer than expected. Please try again shortly.');
}

interface Selfie {
  uri: string;
  mimeType: string;
}

/**
 * Allows the service to answer with a job. Calls that send this must pass their reply through
 * awaitAnalysis; the plain upload doesn't send it and reads its reply directly.
 */
const RESPOND_ASYNC = { Prefer: 'respond-async' };

/**
 * The reply is left unread here because it may be a job or a final result; callers check the
 * shape. The 30 seconds cover all attempts together, but not the polling that may follow.
 */
const sendSelfie = async (path: string, selfie: Selfie, failureText: string, headers?: Record<string, string>) =>
  askService(`/verification/${path}`, {
    method: 'POST',
    headers,
    body: await imageForm({ ...selfie, prefix: 'selfie' }),
    totalTimeoutMs: 30_000,
    failure: rawDetailOr(failureText),
    read: anything,
  });

const PRECHECK_FAILED = 'Selfie check failed';
export const NO_FACE_DETECTED = 'We could not detect a face. Retake your selfie with your full face inside the guide.';
const UPLOAD_FAILED = 'Selfie upload failed';
const SUBMISSION_FAILED = 'Verification failed';

/**
 * Turns an empty text into undefined, so that a reply with a blank address fails like one with no
 * address.
 */
const filledText: Reader<string> = (value) => text(value) || undefined;

const hostedSelfie = recordOf({ url: filledText });

/**
 * The two flags with a default are false when absent, whereas face_detected stays undefined, which
 * lets the precheck tell "no face" from "not mentioned".
 */
const selfiePrecheck = recordOf(
  {
    url: filledText,
    profile_verification_prechecked: or(flag, false),
    account_face_verified: or(flag, false),
  },
  { face_detected: flag, username_recovery_setup_completed: flag, message: text },
);

export interface SelfiePrecheckResult {
  /** The address under which the service keeps the selfie. */
  url: string;
  /**
   * True only when the service said so; a selfie accepted without any word on the face has false
   * here.
   */
  faceDetected: boolean;
  profileVerificationPrechecked: boolean;
  accountFaceVerified: boolean;
  /**
   * Undefined when the service doesn't mention it, which is not the same as false.
   */
  usernameRecoverySetupCompleted?: boolean;
  message?: string;
}

export async function precheckVerificationSelfie(uri: string, mimeType = 'image/jpeg'): Promise<SelfiePrecheckResult> {
  const reply = await sendSelfie('precheck-selfie', { uri, mimeType }, PRECHECK_FAILED, RESPOND_ASYNC);
  const result = readReply(await awaitAnalysis(reply), selfiePrecheck, PRECHECK_FAILED);
  // A service that doesn't speak of the face accepts the selfie with its address.
  if (result.face_detected === false) throw new Error(NO_FACE_DETECTED);
  return {
    url: result.url,
    faceDetected: result.face_detected === true,
    profileVerificationPrechecked: result.profile_verification_prechecked,
    accountFaceVerified: result.account_face_verified,
    usernameRecoverySetupCompleted: result.username_recovery_setup_completed,
    message: result.message,
  };
}

export async function precheckVerificationSelfieAndInvalidate(
  uri: string,
  mimeType = 'image/jpeg',
): Promise<SelfiePrecheckResult> {
  const result = await precheckVerificationSelfie(uri, mimeType);
  // Reached only after a successful precheck; when it throws, the remembered gates stay as they
  // are.
  forgetAccountGates();
  return result;
}

/** Gives the address under which the service keeps the selfie. */
export async function uploadVerificationSelfie(uri: string, mimeType = 'image/jpeg'): Promise<string> {
  const reply = await sendSelfie('upload-selfie', { uri, mimeType }, UPLOAD_FAILED);
  return readReply(reply, hostedSelfie, UPLOAD_FAILED).url;
}

/**
 * Invalidates only once the analysis has ended and its result could be read. Doing so earlier
 * would let a read during the polling cache the old status again.
 */
async function finishSubmission(reply: unknown, accountScope?: string): Promise<VerificationRecord> {
  const result = readReply(await awaitAnalysis(reply, accountScope), verificationRecord, SUBMISSION_FAILED);
  invalidateVerificationCache();
  return result;
}

export const submitVerificationSelfie = async (uri: string, mimeType = 'image/jpeg'): Promise<VerificationRecord> =>
  finishSubmission(await sendSelfie('submit-selfie', { uri, mimeType }, SUBMISSION_FAILED, RESPOND_ASYNC));

/** Submits a selfie that the service already keeps. */
export async function submitVerification(
  selfieKey: string,
  { accountScope }: { accountScope?: string } = {},
): Promise<VerificationRecord> {
  const reply = await askService('/verification', {
    method: 'POST',
    headers: RESPOND_ASYNC,
    body: { selfie_key: selfieKey },
    accountScope,
    failure: rawDetailOr(SUBMISSION_FAILED),
    read: anything,
  });
  return finishSubmission(reply, accountScope);
}

/**
 * Both the request path and the cache key.
 */
const MY_VERIFICATIONS = '/verification/me';

/** The latest comes last; empty also when the service refuses to tell. */
export async function getVerificationStatus(skipCache = false): Promise<VerificationRecord[]> {
  const load = () => askService(MY_VERIFICATIONS, { failure: fixedText(''), read: listOf(verificationRecord) });
  try {
    return await cachedFetch(MY_VERIFICATIONS, load, { skipCache });
  } catch (error) {
    // Caught out here, so that a passing fault is not kept as the word that the member is unverified.
    if (error instanceof ApiError) return [];
    throw error;
  }
}
