import { SEED_PASSWORD } from '../standin/seeds';
import { field, heading, hear, link, submit, takeSelfie } from './forms';
import { button, logOut, openAccountSecurity, tab } from './member';
import { closeBrowser, onPhone, regainNetwork } from './phone';

afterAll(closeBrowser);

const TENDAI = 'tendai@livoza.example';
const NEW_PASSWORD = 'Jacaranda#7';
const NEW_PASSWORDS = { 'New password': NEW_PASSWORD, 'Confirm new password': NEW_PASSWORD };

test('a forgotten password is replaced by a code from the mail', () =>
  onPhone('harare', async ({ page, emit }) => {
    await button(page, 'Sign in').click();
    await button(page, 'Continue with email').click();
    await submit(page, { 'Email address': TENDAI, Password: 'sunrise' }, 'Log in');
    await hear(page, 'Incorrect email or password.');
    await link(page, 'Forgot password?').click();
    await page.context().setOffline(true);
    await submit(page, { 'Email address': TENDAI }, 'Send verification code');
    await hear(page, "We couldn't send the reset code.");
    await regainNetwork(page);
    await button(page, 'Send verification code').click();
    await submit(page, { '6-digit code': '111111' }, 'Verify code');
    await hear(page, 'Invalid or expired code.');
    await submit(page, { '6-digit code': '123456' }, 'Verify code');
    await heading(page, 'Choose a new password').waitFor();
    await emit('hardwareBack', undefined);
    await button(page, 'Verify code').click();
    await submit(page, NEW_PASSWORDS, 'Reset password');
    await button(page, 'Back to login').click();
    await heading(page, 'Log in with email').waitFor();
    expect(await page.getByRole('alert').count()).toBe(0);

    await submit(page, { 'Email address': TENDAI, Password: SEED_PASSWORD }, 'Log in');
    await hear(page, 'Incorrect email or password.');
    await submit(page, { Password: NEW_PASSWORD }, 'Log in');
    await tab(page, 'Matches, 5').waitFor();
  }));

test('a member who came by Google adds a password, and stays signed in', () =>
  onPhone('harare', async ({ page, restart, steer, standin }) => {
    Object.assign(standin.world.members[0] ?? {}, { authMethod: 'social', password: null });
    await steer({ google: { account: { email: TENDAI } } });
    await restart();
    await button(page, 'Sign in').click();
    await button(page, 'Continue with Google').click();
    await tab(page, 'Matches, 5').waitFor();
    await openAccountSecurity(page);
    await page.getByRole('button', { name: 'Add password' }).click();
    await button(page, 'Send verification code').click();
    await submit(page, { '6-digit code': '123456' }, 'Verify code');
    await submit(page, NEW_PASSWORDS, 'Set password');
    await button(page, 'Back to security').click();
    await heading(page, 'Account & Security').waitFor();
    await restart();
    await tab(page, 'Matches, 5').waitFor();
    await logOut(page);
    await button(page, 'Sign in').click();
    await button(page, 'Continue with email').click();
    await submit(page, { 'Email address': TENDAI, Password: NEW_PASSWORD }, 'Log in');
    await tab(page, 'Matches, 5').waitFor();
  }));

test('a user name is recovered by what was saved for it and a selfie', () =>
  onPhone('harare', async ({ page, standin }) => {
    const { checks } = standin.world;
    await button(page, 'Sign in').click();
    await button(page, 'Log in with username').click();
    await link(page, 'Recover with selfie').click();
    const details = { Username: 'Farai_M', 'Recovery contact you saved': 'sekai@livoza.example' };
    for (const [label, text] of Object.entries(details)) await field(page, label).fill(text);
    await field(page, 'Recovery phrase you saved').fill('red bike');
    await takeSelfie(page);
    await button(page, 'Check details and try again').click();
    expect(await field(page, 'Username').inputValue()).toBe('Farai_M');
    await field(page, 'Recovery phrase you saved').fill('red bicycle');
    checks.selfie = 'failed';
    await takeSelfie(page);
    await hear(page, 'No face detected.');
    checks.selfie = 'approved';
    await button(page, 'Take selfie').click();
    await submit(page, NEW_PASSWORDS, 'Reset password');
    await button(page, 'Back to login').click();
    await submit(page, { Username: 'farai_m', Password: NEW_PASSWORD }, 'Log in');
    await tab(page, 'Profile').waitFor();
  }));
