/*
 * Checks the ways into the app, both when calls fail and when the forms are used without looking
 * or touching. The first test keeps one phone and goes through wrong entries, a lost network and
 * the different ways to sign in. The second walks from form to form, and readFields checks on each
 * that its controls have names, and returns what a password manager gets to see.
 */
import { SEED_PASSWORD } from '../standin/seeds';
import { bodiesSentTo, field, heading, hear, link, submit, typeThrough } from './forms';
import { button, logOut, signIn, tab } from './member';
import { closeBrowser, holdAnswer, onPhone, regainNetwork } from './phone';
import { FIRST_QUESTION } from './wizard';

afterAll(closeBrowser);

const TENDAI = 'tendai@livoza.example';

test('a returning member gets in by email, by user name and by Google, through whatever goes wrong', () =>
  onPhone('harare', async ({ page, standin, emit }) => {
    const { faults } = standin.world;
    const sent = bodiesSentTo(page, '/auth/login');
    await button(page, 'Sign in').click();
    await button(page, 'Continue with email').click();
    // A leading space and capitals in the address must not keep the member out. Only the password
    // is wrong here.
    await submit(page, { 'Email address': ` ${TENDAI.toUpperCase()}`, Password: 'sunrise' }, 'Log in');
    await hear(page, 'Incorrect email or password.');
    await page.context().setOffline(true);
    // Fills in the password alone, so the address has to be kept from the attempt before.
    await submit(page, { Password: SEED_PASSWORD }, 'Log in');
    await hear(page, 'Cannot reach Livoza right now. Check your connection and try again.');
    await regainNetwork(page);
    const letIn = holdAnswer(standin.world, { path: '/auth/login' });
    // The answer is held, so the second click and the back key both fall into the time of the
    // running login. Neither may send it again or stop it.
    await button(page, 'Log in').dblclick();
    await emit('hardwareBack', undefined);
    letIn();
    await tab(page, 'Matches, 5').waitFor();
    // One for the wrong password, one without a network and one for the double click.
    expect(sent).toHaveLength(3);

    await logOut(page);
    await signIn(page, 'farai_m');
    await logOut(page);

    await button(page, 'Sign in').click();
    // Written into the page as source text, so the account goes through JSON. Null stands for a
    // member who chooses no account.
    const chooseAccount = (account: { idToken: string; email: string } | null) =>
      page.evaluate(`phone.steering.google.account = ${JSON.stringify(account)}`);
    await chooseAccount(null);
    await button(page, 'Continue with Google').click();
    await chooseAccount({ idToken: 'token', email: TENDAI });
    // The service's own words must not reach the member, who is told a general sentence instead.
    // The fault holds once, so the next press gets through.
    faults.push({ path: '/auth/social', times: 1, status: 500, body: { detail: 'Internal server error' } });
    await button(page, 'Continue with Google').click();
    await hear(page, "We couldn't complete social sign-in right now. Please try again.");
    await button(page, 'Continue with Google').click();
    await tab(page, 'Matches, 5').waitFor();
  }));

test('every form can be filled by a password manager, gone through by keyboard and read out', () =>
  onPhone('empty', async ({ page, emit }) => {
    /** What each field of the screen in front tells the phone about itself. */
    const readFields = async () => {
      // Fails when a control has a role but no name to read out. A line that ends after '- button'
      // or '- button [disabled]' is caught, while '- button "Back"' passes.
      expect(await page.locator('body').ariaSnapshot()).not.toMatch(/- (button|link|textbox|tab|heading)( \[.*\])*$/m);
      const inputs = page.locator('input').filter({ visible: true });
      // Pairs of label and autocomplete in the order of the page, so the comparisons below also
      // check the order of the fields.
      return inputs.evaluateAll((all) => all.map((input) => [input.ariaLabel, input.getAttribute('autocomplete')]));
    };
    const back = () => emit('hardwareBack', undefined);
    // An invited guest begins at the sign-up, and still finds the welcome screen.
    await page.goto(`${page.url()}?ref=AB12`);
    await heading(page, 'Create your account').waitFor();
    await button(page, 'Back').click();
    await button(page, 'Sign in').click();
    await button(page, 'Log in with username').click();
    const password = ['Password', 'current-password'];
    expect(await readFields()).toEqual([['Username', 'username'], password]);
    await link(page, 'Recover with selfie').click();
    // Called only for the check of the names. The fields themselves aren't compared.
    await readFields();
    await back();
    await back();
    await button(page, 'Continue with email').click();
    // At the login the address names an existing account, hence 'username'. At the sign-up below
    // it is 'email', and the password is a new one.
    expect(await readFields()).toEqual([['Email address', 'username'], password]);
    await back();

    await link(page, 'Create an account').click();
    await button(page, 'Continue with email').click();
    expect(await readFields()).toEqual([
      ['Email address', 'email'],
      ['Password', 'new-password'],
      ['Confirm password', 'new-password'],
      ['Invite code (optional)', 'off'],
    ]);
    await field(page, 'Email address').focus();
    // One text for each of the four fields in turn. The last is empty because the invite code is
    // optional.
    await typeThrough(page, ['chipo@mail.example', SEED_PASSWORD, SEED_PASSWORD, '']);
    await heading(page, 'Verify your email').waitFor();
    expect(await readFields()).toEqual([['6-digit code', 'one-time-code']]);
    // The keyboard writes wherever the focus is, so the field needs it first. Enter then has to
    // send the code without a button.
    await field(page, '6-digit code').focus();
    await page.keyboard.type('123456');
    await page.keyboard.press('Enter');
    await heading(page, FIRST_QUESTION).waitFor();
  }));
