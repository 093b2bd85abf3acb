import type { Page } from 'playwright-core';
import { arrangeDate } from '../standin/dateRoutes';
import { type ArrangedDate, sidesOf } from '../standin/dateStages';
import { matchBetween } from '../standin/relations';
import { answerAlert, bodiesSentTo, field, heading } from './forms';
import { button, openScreen, signIn, tab } from './member';
import { closeBrowser, holdAnswer, onPhone, type Phone, until } from './phone';

afterAll(closeBrowser);

const TENDAI = 1;
const RUDO = 2;
const CHIPO = 4;

let pushes = 0;
const openDate = ({ emit }: Phone, { id }: { id: number }) => {
  pushes += 1;
  return emit('pushOpened', { identifier: `date-${pushes}`, data: { type: 'date_slot', date_id: id } });
};

async function comeBack(phone: Phone, date: ArrangedDate): Promise<void> {
  await phone.restart();
  await tab(phone.page, 'Profile').waitFor();
  await openDate(phone, date);
}

/** With Tendai in front of the date. */
const onDate = (
  given: Partial<ArrangedDate>,
  journey: (phone: Phone, date: ArrangedDate) => Promise<void>,
): Promise<void> =>
  onPhone('dates', async (phone) => {
    const date = Object.assign(arrangeDate(phone.standin.world, [TENDAI, RUDO], { phase: 'agreed' }), given);
    await signIn(phone.page, 'tendai@livoza.example');
    await openDate(phone, date);
    await journey(phone, date);
  });

const press = (page: Page, name: string) => button(page, name).filter({ visible: true }).click();
const seeMoment = async (page: Page, title: string, action: string) => {
  await heading(page, title).waitFor();
  await press(page, action);
};
const AGREED = ['You and Rudo.', 'See the date'] as const;

test('two members agree on a date, meet, and want to see each other again', () =>
  onPhone('dates', async (tendai) => {
    const { world } = tendai.standin;
    const date = arrangeDate(world, [TENDAI, RUDO]);
    await signIn(tendai.page, 'tendai@livoza.example');
    await press(tendai.page, 'Say yes');
    await seeMoment(tendai.page, 'Rudo, 29', 'Have a look');
    await press(tendai.page, 'Yes');
    await press(tendai.page, 'Gallery Café');
    await press(tendai.page, 'Next');
    await tendai.page.getByText('Gallery Café, 20 Julius Nyerere Way').waitFor();
    await press(tendai.page, 'Yes');
    await heading(tendai.page, 'You said yes').waitFor();

    const rudo = await tendai.another();
    const sent = bodiesSentTo(rudo.page, `/dates/${date.id}/answer`);
    await signIn(rudo.page, 'rudo@livoza.example');
    await press(rudo.page, 'Say yes');
    await seeMoment(rudo.page, 'Tendai said yes.', 'Have a look');
    await press(rudo.page, 'Yes');
    await press(rudo.page, 'Suggest another place');
    await press(rudo.page, 'The Tea Garden');
    await press(rudo.page, 'Keep Gallery Café');
    await press(rudo.page, 'Next');
    await press(rudo.page, 'Yes');
    await seeMoment(rudo.page, 'You and Tendai.', 'See the date');
    expect(sent).toEqual([{ yes: true, place_id: null, place_text: null }]);

    date.phase = 'now';
    await comeBack(rudo, date);
    await press(rudo.page, "I'm here");
    await heading(rudo.page, "You're here").waitFor();
    await comeBack(tendai, date);
    await seeMoment(tendai.page, ...AGREED);
    await tendai.page.getByText('Rudo is here').waitFor();

    date.phase = 'past';
    await comeBack(rudo, date);
    await press(rudo.page, 'We met');
    await press(rudo.page, 'Yes');
    await rudo.page.getByText("We'll tell you if Tendai says yes too.").waitFor();
    await comeBack(tendai, date);
    await press(tendai.page, 'We met');
    await press(tendai.page, 'Yes');
    await heading(tendai.page, 'Rudo said yes too').waitFor();
    await button(tendai.page, 'Plan your second date').waitFor();
  }));

test('an action that ends while its member looks elsewhere leaves a fresh date with live buttons', () =>
  onDate({ phase: 'today' }, async ({ page, standin }, date) => {
    await seeMoment(page, ...AGREED);
    const fail = holdAnswer(standin.world, { path: `/dates/${date.id}/coming`, status: 503 });
    await press(page, "I'm coming");
    await press(page, 'Message Rudo');
    await field(page, 'Message').waitFor();
    fail();
    await answerAlert(page, 'That didn');
    await press(page, 'Back');

    const accept = holdAnswer(standin.world, { path: `/dates/${date.id}/coming` });
    await press(page, "I'm coming");
    await press(page, 'Message Rudo');
    await field(page, 'Message').waitFor();
    accept();
    await until('the service knows', () => sidesOf(date, TENDAI).mine.coming);
    await press(page, 'Back');
    await page.getByText('See you there.').waitFor();
    // The same moment of the same date, which was seen before.
    await expect(button(page, 'See the date').count()).resolves.toBe(0);
    await button(page, 'Message Rudo').filter({ visible: true }).waitFor();
  }));

test('a notification about the date in front shows what has become of it', () =>
  onDate({ phase: 'second_asked' }, async (phone, date) => {
    await heading(phone.page, 'You said yes').waitFor();
    date.phase = 'agreed';
    await openDate(phone, date);
    await seeMoment(phone.page, ...AGREED);
  }));

test('a notification about another date shows that one, and its buttons act on it', () =>
  onDate({ phase: 'today' }, async (phone, date) => {
    const { page, standin } = phone;
    const other = arrangeDate(standin.world, [TENDAI, CHIPO], { phase: 'today' });
    await seeMoment(page, ...AGREED);
    await openDate(phone, other);
    await seeMoment(page, 'You and Chipo.', 'See the date');
    await press(page, "I'm coming");
    await page.getByText('See you there.').waitFor();
    expect([date, other].map((one) => sidesOf(one, TENDAI).mine.coming)).toEqual([false, true]);
  }));

test('a number is shared and taken back, the other one’s is called by its digits, and a date is cancelled', () =>
  onDate({ phase: 'agreed' }, async ({ page, standin }, date) => {
    await seeMoment(page, ...AGREED);
    const more = button(page, 'More. Your number, tell a friend, cancel');
    await more.click();
    await field(page, 'Your number').fill(' 077 212 3456 ');
    await button(page, 'Close').last().click();
    await more.click();
    sidesOf(date, TENDAI).theirs.phone = '+263 (77) 1*2#';
    const share = holdAnswer(standin.world, { path: `/dates/${date.id}/phone` });
    await press(page, 'Share with Rudo');
    // Meanwhile it would do nothing.
    await button(page, 'Cancel date').and(page.locator('[aria-disabled=true]')).waitFor();
    share();
    await page.getByRole('link', { name: 'Rudo: +263 (77) 1*2#' }).click();
    await until('the dialer opens', () => page.evaluate(`phone.log.includes('open tel:+2637712')`));
    await more.click();
    await page.getByText('Rudo can see 077 212 3456').waitFor();
    standin.world.faults.push({ path: `/dates/${date.id}/phone`, times: 1, status: 500 });
    await press(page, 'Stop');
    await answerAlert(page, 'Your number is still shared.');
    await press(page, 'Stop');
    await more.click();
    await press(page, 'Cancel date');
    await answerAlert(page, "We'll let Rudo know.", 'Keep it');
    await press(page, 'Cancel date');
    await answerAlert(page, "We'll let Rudo know.", 'Cancel date');
    await heading(page, 'This date is off').waitFor();
    expect(sidesOf(date, TENDAI).mine.phone).toBeNull();
  }));

test('a saved date says that it is one, in Meets and on its page, and goes when the service refuses it', () =>
  onDate({}, async (phone, date) => {
    const { page, standin } = phone;
    await seeMoment(page, ...AGREED);
    await press(page, 'Back');
    await tab(page, 'Meets').click();
    await page
      .getByRole('button', { name: /^Rudo, / })
      .first()
      .waitFor();
    const fault = { path: '/dates', times: Number.POSITIVE_INFINITY, status: 500 };
    standin.world.faults.push(fault);
    await phone.restart();
    await tab(page, 'Meets').click();
    await button(page, 'Retry dates refresh').waitFor();
    await openDate(phone, date);
    await page.getByText('Showing your saved date', { exact: true }).waitFor();
    await heading(page, "It's a date").waitFor();
    fault.status = 404;
    await press(page, 'Retry date refresh');
    await heading(page, 'Date unavailable').waitFor();
  }));

test('whoever comes back to the app sees that their date was called off meanwhile', () =>
  onDate({}, async ({ page, emit }, date) => {
    await seeMoment(page, ...AGREED);
    await emit('appState', 'background');
    date.phase = 'off';
    await emit('appState', 'active');
    await heading(page, 'This date is off').waitFor();
  }));

test('a date that was opened over its chat leads back to that chat', () =>
  onDate({}, async (phone, date) => {
    const { page } = phone;
    await seeMoment(page, ...AGREED);
    await press(page, 'Back');
    await openScreen(page, 'Chat', { matchId: matchBetween(phone.standin.world, TENDAI, RUDO)?.id });
    await field(page, 'Message').waitFor();
    await openDate(phone, date);
    await press(page, 'Message Rudo');
    await field(page, 'Message').waitFor();
    await press(page, 'Back');
    await tab(page, 'Profile').waitFor();
  }));
