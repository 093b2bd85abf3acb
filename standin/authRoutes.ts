import { memberRoute, openRoute, Refusal, type Route } from './http';
import { accountKeyOf, type Member, newMember, type World } from './world';

/** What login, sign-up and refresh answer alike. */
function sessionReply(world: World, member: Member): Record<string, unknown> {
  const { accessToken, refreshToken } = world.tokens.issue(member.id);
  return {
    access_token: accessToken,
    refresh_token: refreshToken,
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
  };
}

const textField = (body: Readonly<Record<string, unknown>>, name: string): string => {
  const value = body[name];
  if (typeof value !== 'string' || value === '') {
    throw new Refusal(422, [{ loc: ['body', name], msg: 'Field required', type: 'missing' }]);
  }
  return value;
};

function logIn(world: World, body: Readonly<Record<string, unknown>>, name: 'email' | 'username') {
  const identifier = textField(body, name);
  const password = textField(body, 'password');
  const member = world.members.find((candidate) => candidate[name] === identifier);
  if (!member || member.password !== password) {
    throw new Refusal(401, `Incorrect ${name === 'email' ? 'email' : 'username'} or password.`);
  }
  return sessionReply(world, member);
}

function signUp(world: World, body: Readonly<Record<string, unknown>>, name: 'email' | 'username') {
  const identifier = textField(body, name);
  const password = textField(body, 'password');
  if (world.members.some((candidate) => candidate[name] === identifier)) {
    throw new Refusal(409, name === 'email' ? 'This email is already registered.' : 'This username is already taken.');
  }
  const member = newMember({
    id: Math.max(0, ...world.members.map(({ id }) => id)) + 1,
    [name]: identifier,
    password,
    emailVerified: false,
    accountVerified: name === 'username',
    requiresProfileVerification: name === 'username',
    profileVerificationPrechecked: false,
    recoverySetupCompleted: false,
  });
  world.members.push(member);
  return sessionReply(world, member);
}

export const authRoutes: readonly Route[] = [
  openRoute('POST', '/auth/login', ({ world, body }) => logIn(world, body, 'email')),
  openRoute('POST', '/auth/login/username', ({ world, body }) => logIn(world, body, 'username')),
  openRoute('POST', '/auth/signup', ({ world, body }) => signUp(world, body, 'email')),
  openRoute('POST', '/auth/signup/username', ({ world, body }) => signUp(world, body, 'username')),
  openRoute('POST', '/auth/refresh', ({ world, body }) => {
    const memberId = world.tokens.redeem(textField(body, 'refresh_token'));
    const member = world.members.find(({ id }) => id === memberId);
    if (!member) throw new Refusal(401, 'Invalid refresh token');
    return sessionReply(world, member);
  }),
  memberRoute('POST', '/auth/logout', ({ world, body }) => {
    world.tokens.revoke(textField(body, 'refresh_token'));
    return { status: 'ok' };
  }),
];
