import { TestPhone } from '../standin/testPhone';
import { field, heading, link, submit, takeSelfie } from './forms';
import { button, signIn, submitLogin, tab } from './member';
import { closeBrowser, holdAnswer, onPhone, until } from './phone';
import { FIRST_QUESTION } from './wizard';

afterAll(closeBrowser);

test('whoever gets no mail shows a face instead', () =>
  onPhone('gates', async ({ page }) => {
    await submitLogin(page, 'unverified@livoza.example');
    await link(page, 'Having problems receiving email?').click();
    await takeSelfie(page);
    await heading(page, FIRST_QUESTION).waitFor();
  }));

test('an account without an address sets up its recovery, then shows a face', () =>
  onPhone('gates', async ({ page, restart }) => {
    await submitLogin(page, 'no_recovery');
    const recovery = { 'Phone, WhatsApp, or another contact': '0771234567', 'Short phrase': 'red bicycle' };
    await submit(page, recovery, 'Continue to selfie check');
    await heading(page, 'Selfie Check').waitFor();
    await restart();
    await takeSelfie(page);
    await heading(page, FIRST_QUESTION).waitFor();
  }));

test('a verified member takes the new selfie that the service wants, and what they wrote before arrives', () =>
  onPhone('gates', async ({ page, standin: { world }, restart }) => {
    const rudo = world.members.find(({ email }) => email === 'ready@livoza.example');
    if (!rudo) throw new Error('Nobody is at home.');
    await signIn(page, 'ready@livoza.example');
    await tab(page, 'Profile').click();
    await button(page, 'Edit Profile').click();
    const wanted = { requiresProfileVerification: true, profileVerificationPrechecked: false };
    Object.assign(rudo, { verification: 'approved', ...wanted });

    const refuse = holdAnswer(world, { path: '/profiles/me', method: 'PUT' });
    const nextSave = () => page.waitForRequest((request) => request.method() === 'PUT');
    const first = nextSave();
    await page.getByRole('button', { name: /^Religion\./ }).click();
    await page.getByRole('radio', { name: 'Catholic', exact: true }).click();
    await button(page, 'Back').click();
    await first;
    await page.getByRole('button', { name: /^Name\./ }).click();
    await field(page, 'Bio').fill('Trains');
    const second = nextSave();
    refuse();
    await heading(page, 'Selfie Check').waitFor();
    await (await second).response();
    await button(page, 'Start selfie check').click();
    await button(page, 'Take selfie').waitFor();
    await restart();
    await takeSelfie(page);
    await tab(page, 'Profile').waitFor();
    await until('both have arrived', () => rudo.profile.religion === 'Catholic' && rudo.profile.bio === 'Trains');
  }));

test('the service closes an account or ends a session wherever the member is, and gives both back', () =>
  onPhone('gates', async ({ page, restart, standin, emit }) => {
    const service = new TestPhone(standin);
    const member = 'ready@livoza.example';
    /** It has the app ask the service, as it does all day. */
    const bringNews = () => emit('pushReceived', { identifier: '', data: { type: 'like' } });
    const openSettings = async () => {
      await tab(page, 'Profile').click();
      await button(page, 'Settings').click();
      await heading(page, 'Settings').waitFor();
    };
    await signIn(page, member);
    await openSettings();
    await service.ask('POST', '/standin/account', { member, status: 'suspended' });
    await bringNews();
    await heading(page, 'Account Suspended').waitFor();
    await restart();
    await heading(page, 'Account Suspended').waitFor();
    await service.ask('POST', '/standin/account', { member, status: 'active' });
    await restart();

    await openSettings();
    await service.ask('POST', '/standin/account', { member, locked: true });
    await service.ask('POST', '/standin/tokens/expire', { member });
    await bringNews();
    await heading(page, 'Account unavailable').waitFor();
    await button(page, 'Log Out').click();
    await button(page, 'Sign in').waitFor();

    await service.ask('POST', '/standin/account', { member, locked: false });
    await signIn(page, member);
    await openSettings();
    await service.ask('POST', '/standin/tokens/revoke', { member });
    await bringNews();
    await button(page, 'Sign in').waitFor();
    await restart();
    await button(page, 'Sign in').waitFor();
  }));
