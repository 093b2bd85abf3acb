import type { EmailCredentials, UsernameCredentials } from '../../auth/credentialRules';
import {
  clearPendingReferralCode,
  getPendingReferralCode,
  isReferralCodeRefusal,
  withdrawInviteCode,
} from '../../auth/referralCode';
import {
  appleSignIn,
  exchangeSocialToken,
  googleSignIn,
  type SocialSignInOptions,
  type SocialSignInResult,
} from '../../auth/socialAuth';
import type { UserProfile } from '../../services/profileRecords';
import { getErrorMessage } from '../../services/requests/errorText';
import { sessionAccountKey, toAccountKey } from '../../services/session/authScope';
import type { AuthSession } from '../../services/session/session';
import { saveSession } from '../../services/session/sessionStore';
import {
  isSignInUnheard,
  loginUser,
  loginUsername,
  signupUser,
  signupUsername,
} from '../../services/session/signInCalls';
import { emptyUserProfile, getUserProfile, saveUserProfile } from '../../services/userProfileStore';
import { writeOnboardingStartedMarker } from '../ownProfile/onboardingMarker';
import { firstNameFromProviderName } from '../ownProfile/profileRules';
import { setShell } from '../shellState';
import { hydrateAfterSignIn } from '../start/hydration';
import { claimPhone } from './memberData';
import { inSignInAttempt, stepsForAccount } from './signInAttempt';

const logIn = (ask: () => Promise<AuthSession>): Promise<void> =>
  inSignInAttempt(async (attempt, step) => {
    const session = await step(ask());
    await step(claimPhone(session));
    await stepsForAccount(attempt, session)(saveSession(session));
    await hydrateAfterSignIn(session, attempt);
  });

/** Every sign-in here rejects with a text that can be shown, and is over when the member is in. */
export const onEmailLogin = ({ email, password }: EmailCredentials): Promise<void> =>
  logIn(() => loginUser(email, password));

export const onUsernameLogin = ({ username, password }: UsernameCredentials): Promise<void> =>
  logIn(() => loginUsername(username, password));

/**
 * The provider vouches for the address, and a new account begins with the provider's first name. Gives whether the phone
 * had a profile of the member before.
 */
async function seedSocialProfileName(
  session: AuthSession,
  { provider, fullName }: SocialSignInResult,
): Promise<boolean> {
  const accountKey = sessionAccountKey(session);
  const stored = await getUserProfile(accountKey).catch(() => null);
  await saveUserProfile(accountKey, {
    ...(stored ?? emptyUserProfile(accountKey)),
    email: session.email,
    emailVerified: true,
    accountVerified: true,
    authProvider: provider,
    name: stored?.name.trim() || firstNameFromProviderName(fullName),
  });
  return stored !== null;
}

async function exchange(answer: SocialSignInResult, options: SocialSignInOptions): Promise<AuthSession> {
  try {
    return await exchangeSocialToken(answer, options);
  } catch (error) {
    // The provider's button has no field to mend it in: the next try goes without.
    if (!isReferralCodeRefusal(getErrorMessage(error))) throw error;
    throw new Error(await withdrawInviteCode({ typed: '', fromLink: options.referralCode ?? null }));
  }
}

const signInSocially = (
  askProvider: () => Promise<SocialSignInResult>,
  options: SocialSignInOptions = {},
): Promise<void> =>
  inSignInAttempt(async (attempt, step) => {
    const answer = await step(askProvider());
    const referralCode = (await step(getPendingReferralCode())) ?? undefined;
    const session = await step(exchange(answer, { ...options, referralCode }));
    await step(claimPhone(session));
    const accountStep = stepsForAccount(attempt, session);
    await accountStep(saveSession(session));
    const hadProfile = await accountStep(seedSocialProfileName(session, answer));
    await hydrateAfterSignIn(session, attempt, { hadProfile });
    if (options.acceptedTerms) await accountStep(clearPendingReferralCode().catch(() => {}));
  });

export const onGoogleLogin = (options?: SocialSignInOptions): Promise<void> => signInSocially(googleSignIn, options);

export const onAppleLogin = (options?: SocialSignInOptions): Promise<void> => signInSocially(appleSignIn, options);

/** A new account's gates follow from its first profile, without another word of the service. */
const signUp = (
  ask: (referralCode?: string) => Promise<AuthSession>,
  makeProfile: (session: AuthSession) => UserProfile,
): Promise<void> =>
  inSignInAttempt(async (attempt, step) => {
    const referralCode = (await step(getPendingReferralCode())) ?? undefined;
    const session = await step(ask(referralCode));
    await step(claimPhone(session));
    const accountKey = sessionAccountKey(session);
    const accountStep = stepsForAccount(attempt, session);
    await accountStep(saveSession(session));
    await accountStep(clearPendingReferralCode().catch(() => {}));
    const profile = makeProfile(session);
    await accountStep(saveUserProfile(accountKey, profile));
    await accountStep(writeOnboardingStartedMarker());
    setShell({
      session,
      signedIn: true,
      latestProfile: profile,
      userProfile: profile,
      emailGateOpen: profile.accountVerified === true,
      accountStatus: null,
    });
  });

/** The answer to an earlier try may have been lost: whoever knows the password of the account is its member. */
const orLogIn = (signUpNow: Promise<void>, askToLogIn: () => Promise<AuthSession>): Promise<void> =>
  signUpNow.catch(async (error: unknown) => {
    if (!/\balready\b/i.test(getErrorMessage(error))) throw error;
    // What fails after the service has let them in says nothing of whose account it is.
    await logIn(() =>
      askToLogIn().catch((refusal: unknown) => {
        throw isSignInUnheard(refusal) ? refusal : error;
      }),
    );
    // The invitation went along with that try.
    await clearPendingReferralCode().catch(() => {});
  });

export const onEmailSignup = (credentials: EmailCredentials): Promise<void> =>
  orLogIn(signUpByEmail(credentials), () => loginUser(credentials.email, credentials.password));

export const onUsernameSignup = (credentials: UsernameCredentials): Promise<void> =>
  orLogIn(signUpByUsername(credentials), () => loginUsername(credentials.username, credentials.password));

const signUpByEmail = ({ email, password }: EmailCredentials): Promise<void> =>
  signUp(
    (referralCode) => signupUser(email, password, undefined, referralCode),
    (session) => emptyUserProfile(sessionAccountKey(session)),
  );

const signUpByUsername = ({ username, password }: UsernameCredentials): Promise<void> =>
  signUp(
    (referralCode) => signupUsername(username, password, undefined, referralCode),
    (session) => ({
      ...emptyUserProfile(sessionAccountKey(session)),
      username: session.username ?? toAccountKey(username),
      authMethod: 'username',
      emailVerified: false,
      accountVerified: true,
      requiresEmailVerification: false,
      requiresProfileVerification: true,
      profileVerificationPrechecked: false,
      usernameRecoverySetupCompleted: session.usernameRecoverySetupCompleted,
    }),
  );
