import { SEED_PASSWORD } from '../standin/seeds';
import { bodiesSentTo, field, heading, hear, link, submit } from './forms';
import { button, logOut, signIn, tab } from './member';
import { closeBrowser, onPhone } from './phone';

jest.setTimeout(60_000);
afterAll(closeBrowser);

const TENDAI = 'tendai@livoza.example';

test('a returning member gets in by email, by user name and by Google, through whatever goes wrong', () =>
  onPhone('harare', async ({ page, standin, emit }) => {
    const { faults } = standin.world;
    const sent = bodiesSentTo(page, '/auth/');
    await button(page, 'Sign in').click();
    await button(page, 'Continue with email').click();
    await submit(page, { 'Email address': ` ${TENDAI.toUpperCase()}`, Password: 'sunrise' }, 'Log in');
    await hear(page, 'Incorrect email or password.');
    await page.context().setOffline(true);
    await submit(page, { Password: SEED_PASSWORD }, 'Log in');
    await hear(page, 'Cannot reach Livoza right now. Check your connection and try again.');
    await page.context().setOffline(false);
    faults.push({ path: '/auth/login', times: 1, delayMs: 700 });
    await button(page, 'Log in').dblclick();
    await emit('hardwareBack', undefined);
    await tab(page, 'Matches, 5').waitFor();
    expect(sent).toHaveLength(3);

    await logOut(page);
    await signIn(page, 'farai_m');
    await logOut(page);

    await button(page, 'Sign in').click();
    const chooseAccount = (account: { idToken: string; email: string } | null) =>
      page.evaluate(`phone.steering.google.account = ${JSON.stringify(account)}`);
    await chooseAccount(null);
    await button(page, 'Continue with Google').click();
    await chooseAccount({ idToken: 'token', email: TENDAI });
    faults.push({ path: '/auth/social', times: 1, status: 500, body: { detail: 'Internal server error' } });
    await button(page, 'Continue with Google').click();
    await hear(page, "We couldn't complete social sign-in right now. Please try again.");
    await button(page, 'Continue with Google').click();
    await tab(page, 'Matches, 5').waitFor();
  }));
