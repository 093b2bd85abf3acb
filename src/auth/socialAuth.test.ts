import { steering } from '../device/steering.web';
import { makeToken, playService, reply } from '../services/requests/scriptedService';
import { isGoogleSignInAvailable } from './googleProvider';
import { exchangeSocialToken, googleSignIn, isSocialAuthCancelledError, type SocialSignInResult } from './socialAuth';

jest.mock('../config', () => ({
  ...jest.requireActual('../config'),
  GOOGLE_WEB_CLIENT_ID: 'web',
  GOOGLE_ANDROID_CLIENT_ID: 'android',
}));

const { google } = steering;
const usual = { ...google };
const TOKENS = { access_token: makeToken(), refresh_token: 'refresh' };

beforeEach(() => {
  Object.assign(google, usual);
  jest.spyOn(console, 'warn').mockImplementation(() => {});
});

afterEach(() => jest.restoreAllMocks());

const failureOf = (work: Promise<unknown>) =>
  work.then(
    () => null,
    (error: Error) => (isSocialAuthCancelledError(error) ? 'cancelled' : error.message),
  );

const NOT_SET_UP = 'Google Sign-In is not set up correctly for this app build yet. Please use email login for now.';

test.each([
  { name: 'a closed chooser', phone: { account: null }, says: 'cancelled' },
  {
    name: 'the provider’s own cancellation',
    phone: { failure: { code: 'cancelled', message: '' } },
    says: 'cancelled',
  },
  { name: 'a wrong set-up, by code', phone: { failure: { code: '10', message: '' } }, says: NOT_SET_UP },
  {
    name: 'a wrong set-up, by its words',
    phone: { failure: { code: '', message: 'See the Troubleshooting page' } },
    says: NOT_SET_UP,
  },
  {
    name: 'old Play services',
    phone: { failure: { code: 'no play services', message: '' } },
    says: 'Google Play Services are unavailable or outdated on this device.',
  },
  { name: 'anything else', phone: { failure: { code: '7', message: 'No network' } }, says: 'No network' },
  { name: 'no module in the build', phone: { installed: false }, says: expect.stringContaining('Rebuild') },
])('Google sign-in: $name', async ({ phone, says }) => {
  Object.assign(google, phone);
  expect(await failureOf(googleSignIn())).toEqual(says);
  expect(isGoogleSignInAvailable()).toBe(google.installed);
});

const GOOGLE: SocialSignInResult = {
  provider: 'google',
  idToken: 'id',
  email: 'Chipo@Mail.example',
  fullName: 'Chipo D',
};

test('the exchange makes a session of what the service and the provider know', async () => {
  const asked = playService(() => reply(200, { ...TOKENS, display_name: ' Chipo Dube ', account_verified: true }));
  const result = await googleSignIn();
  const session = await exchangeSocialToken(result, { acceptedTerms: true, referralCode: ' ' });
  expect(JSON.parse(String(asked[0]?.body))).toMatchObject({ accepted_terms: true, id_token: 'google-id-token' });
  expect(JSON.parse(String(asked[0]?.body))).not.toHaveProperty('referral_code');
  expect(result.fullName).toBe('Chipo Dube');
  expect(session).toMatchObject({
    email: 'chipo@mail.example',
    accountKey: 'chipo@mail.example',
    authMethod: 'social',
    accountFaceVerified: false,
    usernameRecoverySetupCompleted: false,
  });
});

const TRY_AGAIN = "We couldn't complete social sign-in right now. Please try again.";

test.each([
  { name: 'a reply without tokens', answer: () => reply(200, {}), says: TRY_AGAIN },
  { name: 'raw words of the server', answer: () => reply(500, { detail: 'Internal Server Error' }), says: TRY_AGAIN },
  { name: 'words for the member', answer: () => reply(403, { detail: 'Banned.' }), says: 'Banned.' },
  {
    name: 'no address at all',
    answer: () => reply(200, {}),
    given: { email: undefined },
    says: "We couldn't finish sign-in because your account email could not be confirmed. Please try again.",
  },
  {
    name: 'no network',
    answer: () => Promise.reject(new Error('Failed to fetch')),
    says: "We couldn't complete social sign-in right now. Check your connection and try again.",
  },
  {
    name: 'a late cancellation',
    answer: () => Promise.reject(new Error('The user canceled the authorization attempt.')),
    says: 'cancelled',
  },
])('the exchange fails: $name', async ({ answer, given, says }) => {
  playService(answer);
  expect(await failureOf(exchangeSocialToken({ ...GOOGLE, ...given }))).toBe(says);
});
