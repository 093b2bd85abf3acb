import type { Page } from 'playwright-core';
import type { Member } from '../standin/members';
import { TestPhone } from '../standin/testPhone';
import { answerAlert, field, heading } from './forms';
import { button, signIn, tab } from './member';
import { closeBrowser, holdAnswer, onPhone, type Phone, regainNetwork, until } from './phone';

afterAll(closeBrowser);

const TENDAI = 'tendai@livoza.example';
/** One of each question's options, in order. */
const ANSWERS = ['On a hike', 'Sleep on it', 'Savings', 'Once it is serious', 'Live music'] as const;

/** Tendai opens the day, with its quiz before him or his introductions. */
const onDaily = (
  { hasQuiz }: { hasQuiz: boolean },
  journey: (phone: Phone & { tendai: Member }) => Promise<void>,
): Promise<void> =>
  onPhone('harare', async (phone) => {
    const tendai = phone.standin.world.members.find(({ email }) => email === TENDAI);
    if (!tendai) throw new Error('Tendai has moved away.');
    if (hasQuiz) tendai.daily.answers = {};
    await signIn(phone.page, TENDAI);
    await tab(phone.page, 'Daily').click();
    await journey({ ...phone, tendai });
  });

const option = (page: Page, name: string) => page.getByRole('radio', { name, exact: true });
const question = (page: Page, position: number) => page.getByLabel(`Question ${position} of 5`).waitFor();
const isChosen = (page: Page, name: string) => option(page, name).and(page.locator('[aria-checked="true"]')).waitFor();
/** An introduction, by the button that opens the profile. */
const person = (page: Page, name: string) =>
  page.getByRole('button', { name: new RegExp(`\\b${name}\\b.*Why this intro`) });

test('the quiz moves on by itself, waits for a member who left, and opens the introductions', () =>
  onDaily({ hasQuiz: true }, async ({ page, standin, restart, tendai }) => {
    await heading(page, 'How Daily works').waitFor();
    await option(page, ANSWERS[0]).click();
    await question(page, 2);
    await option(page, ANSWERS[1]).click();
    await question(page, 3);
    await restart();
    await question(page, 3);
    await button(page, 'Back').click();
    await isChosen(page, ANSWERS[1]);
    await option(page, 'Laugh it off').click();
    await question(page, 3);
    for (const answer of ANSWERS.slice(2, 4)) await option(page, answer).click();
    await question(page, 5);

    standin.world.faults.push({
      path: '/daily/quiz',
      method: 'PUT',
      times: 1,
      status: 503,
      body: { detail: 'Try later.' },
    });
    await option(page, ANSWERS[4]).click();
    await answerAlert(page, 'Quiz not saved');
    await isChosen(page, ANSWERS[4]);
    await option(page, ANSWERS[4]).click();
    await person(page, 'Ruvarashe').waitFor();
    await answerAlert(page, 'Built for intentional introductions', 'Got it');
    await page.getByText('5 day streak').waitFor();
    expect(Object.values(tendai.daily.answers)).toEqual([ANSWERS[0], 'Laugh it off', ...ANSWERS.slice(2)]);
  }));

test('reaching out answers at once, and a refusal brings back the card with its message', () =>
  onDaily({ hasQuiz: false }, async ({ page, standin, restart, tendai }) => {
    await answerAlert(page, 'Built for intentional introductions', 'Got it');
    const introductionOf = (name: string) =>
      standin.world.introductions.find(
        ({ to, person: id }) =>
          to === tendai.id && standin.world.members.find((member) => member.id === id)?.profile.name === name,
      );
    const reachOut = (name: string) =>
      page.getByRole('group', { name, exact: true }).getByRole('button', { name: 'Reach out' }).click();
    await field(page, 'Message to Ruvarashe').fill('  Which trail first?  ');

    const refuse = holdAnswer(standin.world, {
      path: '/daily/introductions',
      status: 409,
      body: { detail: 'Not now.' },
    });
    await reachOut('Ruvarashe');
    await person(page, 'Ruvarashe').waitFor({ state: 'detached' });
    refuse();
    await answerAlert(page, 'Message not sent');
    expect(
      await page
        .getByRole('button', { name: /Why this intro/ })
        .first()
        .textContent(),
    ).toContain('Ruvarashe');

    await page.context().setOffline(true);
    await reachOut('Ruvarashe');
    await answerAlert(page, 'Message not confirmed');
    await page.getByText('Showing your saved Daily').waitFor();
    expect(await field(page, 'Message to Ruvarashe').inputValue()).toBe('  Which trail first?  ');
    await regainNetwork(page);
    await page.getByText('Showing your saved Daily').waitFor({ state: 'detached' });

    await reachOut('Ruvarashe');
    await answerAlert(page, 'Request sent');
    expect(introductionOf('Ruvarashe')).toMatchObject({ status: 'reached_out', message: 'Which trail first?' });
    for (const name of ['Rutendo', 'Mufaro']) {
      // The second tap doesn't answer whoever comes next.
      await button(page, 'Not for me').first().dblclick({ delay: 80 });
      await until(`${name} is closed`, () => introductionOf(name)?.status === 'closed');
      await person(page, name).waitFor({ state: 'detached' });
    }
    await heading(page, 'All set for today').waitFor();
    await restart();
    await tab(page, 'Daily').click();
    await heading(page, 'All set for today').waitFor();
  }));

test('once the network is back, a day that failed to load is asked for once, and only in sight', () =>
  onPhone('harare', async ({ page, standin }) => {
    standin.world.faults.push({ path: '/daily', times: 99, status: 400 });
    await signIn(page, TENDAI);
    await tab(page, 'Daily').click();
    await heading(page, 'Daily unavailable').waitFor();
    let asked = 0;
    page.on('request', (request) => {
      if (new URL(request.url()).pathname === '/daily/quiz') asked += 1;
    });
    const loseNetworkForAMoment = async () => {
      await page.context().setOffline(true);
      await page.waitForTimeout(300);
      await regainNetwork(page);
      await page.waitForTimeout(1500);
    };
    await loseNetworkForAMoment();
    expect(asked).toBe(1);
    await tab(page, 'For You').click();
    await loseNetworkForAMoment();
    expect(asked).toBe(1);
  }));

test("today's quiz begins anew, and is over once another phone has finished it", () =>
  onDaily({ hasQuiz: true }, async ({ page, standin, restart, tendai }) => {
    await option(page, ANSWERS[0]).click();
    await question(page, 2);
    tendai.daily.quizVersion = '2';
    await restart();
    await question(page, 1);
    expect(await page.getByRole('radio', { checked: true }).count()).toBe(0);

    const ids = ['weekend', 'talk', 'money', 'family', 'evening'];
    const otherPhone = await new TestPhone(standin).signIn(TENDAI);
    await otherPhone.ask('PUT', '/daily/quiz', {
      answers: Object.fromEntries(ids.map((id, index) => [id, ANSWERS[index]])),
    });
    await tab(page, 'For You').click();
    await tab(page, 'Daily').click();
    await person(page, 'Ruvarashe').waitFor();
    expect(Object.keys(tendai.daily.answers)).toEqual(ids);
  }));
