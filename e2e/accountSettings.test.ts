/*
 * Takes members through their account settings in a browser, against a service whose state the
 * tests read and change through `standin.world`. Several journeys pair what the page shows with
 * what the service or the phone's storage holds afterwards. Answers are held back, lost or cut, by
 * page routes or by entries in `faults`, to reach moments that a quick service would hide.
 * `restart` then shows whether an outcome was kept or lived only in the running app.
 */
import type { Route } from 'playwright-core';
import { matchBetween } from '../standin/relations';
import { SEED_PASSWORD } from '../standin/seeds';
import { TestPhone } from '../standin/testPhone';
import { answerAlert, field, heading, hear, submit } from './forms';
import { readPhone } from './lab';
import { button, openAccountSecurity, openScreen, signIn, submitLogin, tab } from './member';
import { closeBrowser, onPhone, type Phone, until } from './phone';

afterAll(closeBrowser);

const TENDAI = 'tendai@livoza.example';
const NEW_PASSWORD = 'Jacaranda#7';

/** It has the app ask the service, as it does all day. */
const bringNews = ({ emit }: Phone) => emit('pushReceived', { identifier: '', data: { type: 'like' } });

test('a changed password ends the sessions of other phones, and no call of this one that runs meanwhile', () =>
  onPhone('harare', async (phone) => {
    const { page, restart } = phone;
    const other = await phone.another();
    // Both phones hold a session of the same account, so the change made on one can be seen to end
    // the other.
    await Promise.all([signIn(page, TENDAI), signIn(other.page, TENDAI)]);
    await openAccountSecurity(page);
    await page.getByRole('button', { name: 'Change password' }).click();
    const passwords = { 'New Password': NEW_PASSWORD, 'Confirm New Password': NEW_PASSWORD };
    await submit(page, { 'Current Password': 'sunrise', ...passwords }, 'Change Password');
    await answerAlert(page, 'Current password is incorrect.');

    // The old tokens are revoked already, and the new ones still on their way.
    let release = () => {};
    // A gate for the answer: `release` is replaced as the promise is made, and calling it lets the
    // route below go on.
    const held = new Promise<void>((resolve) => {
      release = resolve;
    });
    await page.route('**/account/change-password', async (route) => {
      // The service carries out the change here; only its answer waits, so for a while the page
      // knows nothing of its new tokens.
      const response = await route.fetch();
      await held;
      await route.fulfill({ response });
    });
    // Listened for before the form is sent, or a quick refusal could be missed.
    const refused = page.waitForResponse(
      (response) => response.url().endsWith('/auth/refresh') && response.status() === 401,
    );
    // Only the current password is typed again: the new one and its repeat must have outlived the
    // refused attempt.
    await submit(page, { 'Current Password': SEED_PASSWORD }, 'Change Password');
    await bringNews(phone);
    // The refusal has to come first, while the answer is held. A phone that took it for the end of
    // its session would not go on to the confirmation.
    await refused;
    release();
    await answerAlert(page, 'Your password has been changed.');
    await heading(page, 'Account & Security').waitFor();
    await restart();
    await tab(page, 'Matches, 5').waitFor();

    await bringNews(other);
    await button(other.page, 'Sign in').waitFor();
  }));

test('an unverified address is replaced and verified, and what waits to be sent goes out under the new one', () =>
  onPhone('harare', async ({ page, standin, restart }) => {
    const { members, faults } = standin.world;
    // Set before the sign-in, so the first thing the app learns of the member is an unverified
    // address.
    Object.assign(members[0] ?? {}, { emailVerified: false });
    const match = matchBetween(standin.world, 1, 2);
    await signIn(page, TENDAI);
    // With no end to `times`, sending fails until the list is emptied further down, so the message
    // has to last through a restart and the change of address.
    faults.push({ path: '/messages/', method: 'POST', times: Number.POSITIVE_INFINITY, cut: true });
    await openScreen(page, 'Chat', { matchId: match?.id, userId: 2, name: 'Rudo' });
    await field(page, 'Message').fill('See you under the jacaranda');
    await button(page, 'Send').click();
    await page.getByTestId('message').filter({ hasText: 'See you under the jacaranda' }).waitFor();
    await restart();

    await tab(page, 'Profile').waitFor();
    await openAccountSecurity(page);
    await page.getByRole('button', { name: 'Verify email' }).click();
    // Typed with a space in front and two capitals; the page must show it trimmed and in lower
    // case.
    await submit(page, { Email: ' Tendai.M@livoza.example' }, 'Send code');
    await hear(page, 'Code sent. Check your email.');
    await page.getByText('tendai.m@livoza.example · Not verified').filter({ visible: true }).waitFor();
    // The reload that followed has ended, and the notice still stands.
    await page.waitForLoadState('networkidle');
    await hear(page, 'Code sent. Check your email.');
    await submit(page, { '6-digit code': '123 456' }, 'Verify email');
    await page.getByText('tendai.m@livoza.example · Verified').waitFor();
    expect(await page.getByRole('alertdialog').count()).toBe(0);

    // Emptied in place: `faults` is the world's own list, and a new array would leave its cuts
    // standing.
    faults.length = 0;
    await restart();
    await tab(page, 'Matches').waitFor();
    await openScreen(page, 'Chat', { matchId: match?.id, userId: 2, name: 'Rudo' });
    const isSent = () => match?.messages.some(({ body }) => body === 'See you under the jacaranda') ?? false;
    await until('the message arrives', isSent);
  }));

test('a member who signed up with a user name adds an address, and is still who they were', () =>
  onPhone('harare', async ({ page, standin, restart }) => {
    // The storage keys that carry the user name. Adding an address must not cut the member off
    // from them, so those seen before have to be there at the end; new ones may join them.
    const marks = () =>
      page.evaluate(() => Object.keys(localStorage).filter((key) => key.includes('username:farai_m')));
    await signIn(page, 'farai_m');
    await openAccountSecurity(page);
    await page.getByText('No email added').waitFor();
    const seen = await marks();
    await page.getByRole('button', { name: 'Add email' }).click();
    expect(await field(page, 'Email').inputValue()).toBe('');
    await submit(page, { Email: 'farai@mail.example' }, 'Send code');
    await hear(page, 'Code sent. Check your email.');
    await submit(page, { '6-digit code': '123456' }, 'Verify email');
    await page.getByText('farai@mail.example · Verified').waitFor();
    expect(standin.world.members.find(({ username }) => username === 'farai_m')).toMatchObject({ emailVerified: true });

    await restart();
    await openAccountSecurity(page);
    await page.getByText('farai@mail.example · Verified').waitFor();
    expect(await marks()).toEqual(expect.arrayContaining(seen));
  }));

test('a deleted account leaves nothing on the phone, also when the goodbye is not read or never comes', () =>
  onPhone('harare', async ({ page, standin, restart }) => {
    // Stops with the last dialog still open, so that each caller decides what becomes of it:
    // answered, left standing at a restart, or an error in its place. `word` is the text to wait
    // for.
    const remove = async (who: string, reason: string, word = 'Your account has been successfully deleted.') => {
      await signIn(page, who);
      await openAccountSecurity(page);
      await page.getByRole('button', { name: 'Request account deletion' }).click();
      await field(page, "Anything else you'd like to share?").fill('It was good here.');
      await page.getByRole('radio', { name: reason }).click();
      // Backing out and coming again must leave no old note in the field, and the reason is chosen
      // anew.
      await button(page, 'Nevermind, keep my account').click();
      await page.getByRole('button', { name: 'Request account deletion' }).click();
      expect(await field(page, "Anything else you'd like to share?").inputValue()).toBe('');
      await page.getByRole('radio', { name: reason }).click();
      await button(page, 'Delete My Account').click();
      await answerAlert(page, 'This action is permanent', 'Delete My Account');
      await page.getByRole('alertdialog').filter({ hasText: word }).waitFor();
    };
    await remove(TENDAI, 'Privacy concerns');
    await answerAlert(page, 'Your account has been successfully deleted.');
    await button(page, 'Sign in').waitFor();

    await remove('rudo@livoza.example', 'Other reason');
    await restart();
    await button(page, 'Sign in').waitFor();

    const { faults } = standin.world;
    const loseAnswer = async (route: Route) => {
      // Nor any other that would tell of it: the app would sign out before the member has read anything.
      for (const method of ['GET', 'POST'])
        faults.push({ path: '/', method, times: Number.POSITIVE_INFINITY, cut: true });
      // The request reaches the service but its answer never reaches the page, so the app can't
      // tell whether the account still exists.
      await route.fetch();
      await route.abort();
    };
    await page.route('**/account/me', loseAnswer, { times: 1 });
    await remove('chipo@livoza.example', 'Other reason', 'Cannot reach the server right now.');
    faults.length = 0;
    await restart();
    await button(page, 'Sign in').waitFor();
    // The last thing to go; the next start would go on with a sign-out that is cut short here.
    await page.waitForFunction(() => !localStorage.getItem('livoza_data_owner'));
    const kept = await readPhone(page, standin.origin);
    // Both spellings, as a name is written with a capital and an address without.
    expect(['Tendai', 'tendai', 'Rudo', 'rudo', 'Chipo', 'chipo'].filter((mark) => kept.includes(mark))).toEqual([]);
    expect(await page.evaluate('storageLab.countImages()')).toBe(0);
    const keys = await page.evaluate(() => Object.keys(localStorage));
    expect(keys.filter((key) => /tendai|rudo|chipo/.test(key))).toEqual([]);
    expect(standin.world.members.filter(({ email }) => /^(tendai|rudo|chipo)@/.test(email ?? ''))).toEqual([]);
  }));

test('a suspended member reads why, appeals, and is let back in without doing anything', () =>
  onPhone('gates', async ({ page, standin, restart }) => {
    const service = new TestPhone(standin);
    const member = 'suspended@livoza.example';
    await submitLogin(page, member);
    await heading(page, 'Account Suspended').waitFor();
    // Installed before the restart, so the timers of the newly started app run on this clock.
    await page.clock.install();
    await restart();
    await page.getByText('Several members reported your messages.').waitFor();
    await submit(page, { 'Your appeal': 'Somebody else wrote them.' }, 'Submit Appeal');
    await answerAlert(page, "We'll review your appeal and get back to you.");
    await page.getByText('Your appeal is under review.').waitFor();

    let polls = 0;
    page.on('request', (request) => {
      polls += Number(request.url().endsWith('/auth/me/status'));
    });
    await page.clock.runFor(120_000);
    // One poll a minute makes two in 120,000 ms. Another minute is enough for the app to find the
    // member active and open by itself.
    expect(polls).toBe(2);
    await service.ask('POST', '/standin/account', { member, status: 'active' });
    await page.clock.runFor(60_000);
    await tab(page, 'Profile').waitFor();
  }));
