import type { Route } from 'playwright-core';
import { SEED_PASSWORD } from '../standin/seeds';
import { bodiesSentTo, field, heading, hear, link, submit, takeSelfie, typeThrough } from './forms';
import { button, submitLogin } from './member';
import { closeBrowser, holdAnswer, inNoTime, onPhone, regainNetwork, resizePhone } from './phone';
import { FIRST_QUESTION } from './wizard';

afterAll(closeBrowser);

const STATUS = '**/auth/me/email-verification-status';

const PASSWORDS = { Password: SEED_PASSWORD, 'Confirm password': SEED_PASSWORD };

test('an invited guest signs up by email, corrects the address and enters its code', () =>
  onPhone('empty', async ({ page, standin, emit, restart }) => {
    const { world } = standin;
    const sent = bodiesSentTo(page, '/auth/signup');
    await page.clock.install();
    await restart();
    await button(page, 'Create account').click();
    await button(page, 'Continue with email').click();
    await page.context().setOffline(true);
    const invited = { ...PASSWORDS, 'Email address': 'Chipo@mail.exmaple', 'Invite code (optional)': 'FRIEND' };
    await submit(page, invited, 'Create account');
    await hear(page, 'Cannot reach');
    await submit(page, { 'Invite code (optional)': '' }, 'Create account');
    await hear(page, 'Cannot reach');
    await regainNetwork(page);
    await emit('url', 'https://livoza.example/join?ref=AB12');
    await button(page, 'Continue with email').click();
    // The form that the invitation came over.
    expect(await field(page, 'Email address').inputValue()).toBe('Chipo@mail.exmaple');
    const weak = { Password: 'sunrise', 'Confirm password': 'sunset' };
    await submit(page, weak, 'Create account');
    await hear(page, 'Password must be at least 8 characters and include an uppercase letter');
    await submit(page, { ...PASSWORDS, 'Invite code (optional)': 'WRONG' }, 'Create account');
    await hear(page, "That invite code isn't valid, so we removed it.");
    expect(await field(page, 'Invite code (optional)').inputValue()).toBe('');

    const firstCheck = page.waitForResponse(STATUS);
    const letIn = holdAnswer(world, { path: '/auth/signup' });
    await button(page, 'Create account').dblclick();
    await emit('hardwareBack', undefined);
    letIn();
    await heading(page, 'Verify your email').waitFor();
    expect(sent.map((body) => body.referral_code)).toEqual(['FRIEND', undefined, 'WRONG', 'AB12']);
    expect(world.members).toHaveLength(1);

    // The mail to the mistyped address comes back when the member has just corrected it.
    let answer = () => {};
    const tellTrouble = async (route: Route) => {
      await new Promise<void>((resolve) => {
        answer = resolve;
      });
      const trouble = { account_verified: false, delivery_problem: true, delivery: { status: 'bounced', id: 1 } };
      await route.fulfill({ json: trouble });
    };
    await firstCheck;
    await page.route(STATUS, tellTrouble, { times: 1 });
    const secondCheck = page.waitForRequest(STATUS);
    await inNoTime(page, async () => {
      await link(page, 'Resend code').click();
      await hear(page, 'New code sent!');
    });
    await secondCheck;
    await link(page, 'Change email').click();
    await emit('hardwareBack', undefined);
    await link(page, 'Change email').click();
    await submit(page, { 'New email': 'chipo@mail.example' }, 'Send code');
    await hear(page, 'Verification code sent to your updated email.');
    answer();
    await submit(page, { '6-digit code': '000000' }, 'Verify');
    await hear(page, 'Invalid or expired code.');
    await restart();
    await page.getByText('chipo@mail.example').waitFor();
    await submit(page, { '6-digit code': '123 456' }, 'Verify');
    await heading(page, FIRST_QUESTION).waitFor();
  }));

test('a guest from the store signs up by user name, past a taken name, a lost network and a faceless selfie', () =>
  onPhone('harare', async ({ page, standin, steer, restart }) => {
    const { world } = standin;
    const sent = bodiesSentTo(page, '/auth/s');
    await steer({ installReferrer: 'utm_source=store&ref=STORE7' });
    await restart();
    await button(page, 'Create account').click();
    await link(page, 'Sign up with username').click();
    await resizePhone(page, { width: 390, height: 844, keyboard: 424 });
    await field(page, 'Username').focus();
    // With the password of the other Farai, this would be a login.
    await typeThrough(page, [' Farai_M ', 'Sunset-2026', 'Sunset-2026', '']);
    await hear(page, 'already taken');
    const refusal = await page.getByRole('alert').elementHandle();
    await page.waitForFunction((line) => (line?.getBoundingClientRect().bottom ?? 999) < window.innerHeight, refusal);
    await resizePhone(page, { width: 390, height: 844 });
    await button(page, 'Log in as @farai_m').click();
    expect(await field(page, 'Username').inputValue()).toBe('Farai_M');
    await button(page, 'Back').click();
    await submit(page, { Username: 'Chipo_D' }, 'Create username account');

    await heading(page, 'Set up account recovery').waitFor();
    await page.context().setOffline(true);
    const recovery = { 'Phone, WhatsApp, or another contact': '077 123 4567', 'Short phrase': 'Blue door' };
    await submit(page, recovery, 'Continue to selfie check');
    await hear(page, 'Check your connection and try again.');
    await regainNetwork(page);
    await button(page, 'Continue to selfie check').click();

    world.checks.selfie = 'failed';
    await takeSelfie(page);
    await page.getByText('No face detected.').waitFor();
    world.checks.selfie = 'approved';
    await button(page, 'Retake selfie').click();
    await button(page, 'Take selfie').click();
    await heading(page, FIRST_QUESTION).waitFor();
    expect(world.members.at(-1)).toMatchObject({
      username: 'chipo_d',
      recovery: { contact: '077 123 4567', phrase: 'Blue door' },
      faceVerified: true,
    });

    // The invitation has done its work: who signs up next on this phone comes without one.
    // A tap right after the step opened counts as the last screen's second one.
    await page.waitForTimeout(1000);
    await button(page, 'Log out').click();
    await button(page, 'Create account').waitFor();
    await restart();
    await button(page, 'Create account').click();
    await button(page, 'Continue with Google').click();
    // Google has told the name.
    await heading(page, "When's your birthday?").waitFor();
    expect(sent.map((body) => body.referral_code)).toEqual(['STORE7', 'STORE7', undefined]);
  }));

test('mail that can’t be delivered leads to the selfie check, and back to every other way out', () =>
  onPhone('gates', async ({ page, standin, emit, restart }) => {
    await page.clock.install();
    await restart();
    const member = standin.world.members[0];
    if (!member) throw new Error('Nobody is there.');
    member.mail.delivery = 'bounced';
    await submitLogin(page, 'unverified@livoza.example');
    await heading(page, 'Selfie Check').waitFor();
    await emit('hardwareBack', undefined);
    await heading(page, 'Need help with delivery?').waitFor();
    await button(page, 'Request Support review').click();
    await button(page, 'Back to email code').click();
    await field(page, '6-digit code').waitFor();
    await emit('hardwareBack', undefined);
    await heading(page, 'Support review requested').waitFor();

    // Support decides.
    member.accountVerified = true;
    await page.clock.fastForward('00:15');
    await heading(page, FIRST_QUESTION).waitFor();
  }));
