/*
 * Answers the account calls: login, sign-up, social sign-in, refresh and logout. The handlers that
 * open a session read their fields, find or add a member in the shared world, and end in
 * sessionReply, which issues a token pair and describes the account. Refusals are thrown, so
 * whatever stands after a check runs only when the check has passed. Tokens live in world.tokens,
 * and a locked member has to be refused before that store is asked for a new pair.
 */
import type { JsonRecord } from '../src/services/jsonRecord';
import { optionalText, textField } from './fields';
import { memberRoute, openRoute, Refusal, type Route } from './http';
import { accountKeyOf, type Member, newMember } from './members';
import { memberWithId, type World } from './world';

/** An invite code that the service doesn't know. Any other one is fine. */
const UNKNOWN_REFERRAL_CODE = 'WRONG';

/**
 * Issues a new pair at each call, so building a session reply changes the token store. Call it
 * once per answer, after the last check.
 */
function sessionTokens(world: World, member: Member) {
  const { accessToken, refreshToken } = world.tokens.issue(member.id);
  return { access_token: accessToken, refresh_token: refreshToken };
}

/** Signs every phone out; the one that changed the password gets new tokens. */
export function setPassword(world: World, member: Member, password: string) {
  member.password = password;
  // The revocation has to come before sessionTokens: the other way round, the pair in this answer
  // would be revoked with the rest.
  world.tokens.revokeAll(member.id);
  return { status: 'ok', ...sessionTokens(world, member), token_type: 'bearer' };
}

/** What login, sign-up and refresh answer alike. */
const sessionReply = (world: World, member: Member) => ({
  ...sessionTokens(world, member),
  account_key: accountKeyOf(member),
  email: member.email,
  username: member.username,
  auth_method: member.authMethod,
  requires_email_verification: !member.accountVerified,
  requires_profile_verification: member.requiresProfileVerification,
  profile_verification_prechecked: member.profileVerificationPrechecked,
  username_recovery_setup_completed: member.recoverySetupCompleted,
  account_face_verified: member.faceVerified,
  account_verified: member.accountVerified,
  email_verified: member.emailVerified,
});

/** A locked account gets no tokens; the status in the refusal makes the app lock itself. */
function refuseLocked(member: Member): void {
  if (!member.locked) return;
  // A member can be locked while the status still reads 'active'; then the refusal is plain text.
  // Any other status travels as an object, once by itself and once in the text after "Account".
  const isActive = member.status === 'active';
  throw new Refusal(403, isActive ? 'Account disabled' : { status: member.status, msg: `Account ${member.status}` });
}

function logIn(world: World, body: JsonRecord, name: 'email' | 'username') {
  const identifier = textField(body, name).trim().toLowerCase();
  const password = textField(body, 'password');
  const member = world.members.find((candidate) => candidate[name] === identifier);
  // An unknown name and a wrong password get the same answer. The lock is looked at only
  // afterwards, so the status of an account is told only to somebody who gave its password.
  if (!member || member.password !== password) {
    throw new Refusal(401, `Incorrect ${name === 'email' ? 'email' : 'username'} or password.`);
  }
  refuseLocked(member);
  return sessionReply(world, member);
}

function addAccount(world: World, body: JsonRecord, given: Partial<Member>): Member {
  // A call without a code passes, and "wrong" in small letters is refused like "WRONG".
  if (optionalText(body, 'referral_code')?.toUpperCase() === UNKNOWN_REFERRAL_CODE) {
    throw new Refusal(400, 'Invalid referral code.');
  }
  // One above the highest id: 1, 2 and 7 give 8. The 0 makes an empty list give 1, where Math.max
  // alone would give -Infinity.
  const id = Math.max(0, ...world.members.map((member) => member.id)) + 1;
  const member = newMember({ id, ...given });
  world.members.push(member);
  return member;
}

function signUp(world: World, body: JsonRecord, name: 'email' | 'username') {
  const identifier = textField(body, name).trim().toLowerCase();
  const password = textField(body, 'password');
  if (name === 'email' && !/^\S+@\S+\.\S+$/.test(identifier)) {
    throw new Refusal(422, [
      { loc: ['body', 'email'], msg: 'value is not a valid email address', type: 'value_error' },
    ]);
  }
  // Has to run before addAccount, which doesn't look for duplicates itself.
  if (world.members.some((candidate) => candidate[name] === identifier)) {
    throw new Refusal(409, name === 'email' ? 'This email is already registered.' : 'This username is already taken.');
  }
  // The two kinds of account start out opposite. One made by email still has to verify that
  // address; one made by username counts as verified, but has to verify its profile and set up its
  // recovery.
  const isUsername = name === 'username';
  const member = addAccount(world, body, {
    [name]: identifier,
    password,
    emailVerified: false,
    accountVerified: isUsername,
    requiresProfileVerification: isUsername,
    profileVerificationPrechecked: false,
    recoverySetupCompleted: !isUsername,
  });
  return sessionReply(world, member);
}

/** Trusts the identity that the call names: no provider is asked here. */
function signInSocially(world: World, body: JsonRecord) {
  textField(body, 'id_token');
  const email = textField(body, 'email').trim().toLowerCase();
  const fullName = optionalText(body, 'full_name') ?? '';
  const known = world.members.find((candidate) => candidate.email === email);
  if (known) refuseLocked(known);
  // The terms matter only when an account is about to be made, and nothing but a literal true
  // accepts them.
  if (!known && body.accepted_terms !== true) throw new Refusal(400, 'Please accept the terms to continue.');
  const member =
    known ?? addAccount(world, body, { email, authMethod: 'social', profileVerificationPrechecked: false });
  // An empty profile name falls back to the name in the call, which is only sent back and not
  // stored on the member.
  return { ...sessionReply(world, member), display_name: member.profile.name || fullName };
}

export const authRoutes: readonly Route[] = [
  openRoute('POST', '/auth/login', ({ world, body }) => logIn(world, body, 'email')),
  openRoute('POST', '/auth/login/username', ({ world, body }) => logIn(world, body, 'username')),
  openRoute('POST', '/auth/signup', ({ world, body }) => signUp(world, body, 'email')),
  openRoute('POST', '/auth/signup/username', ({ world, body }) => signUp(world, body, 'username')),
  openRoute('POST', '/auth/social', ({ world, body }) => signInSocially(world, body)),
  openRoute('POST', '/auth/refresh', ({ world, body }) => {
    const refreshToken = textField(body, 'refresh_token');
    const memberId = world.tokens.holderOf(refreshToken);
    if (memberId === 'revoked') throw new Refusal(401, 'Token revoked');
    // A token without a holder is looked up as member 0. Ids from addAccount start at 1, so that
    // finds nobody and ends in the refusal below.
    const member = memberWithId(world, memberId ?? 0);
    if (!member) throw new Refusal(401, 'Invalid refresh token');
    // It holds until then: an account that is freed again goes on with it.
    refuseLocked(member);
    world.tokens.redeem(refreshToken);
    return sessionReply(world, member);
  }),
  memberRoute('POST', '/auth/logout', ({ world, body }) => {
    // Ends only the session of the token in the body, whereas setPassword revokes by member.
    world.tokens.revoke(textField(body, 'refresh_token'));
    return { status: 'ok' };
  }),
];
