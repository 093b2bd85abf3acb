import type { Locator, Page } from 'playwright-core';
import { arrangeDate } from '../standin/dateRoutes';
import type { ArrangedDate } from '../standin/dateStages';
import { timeAhead } from '../standin/dateTimes';
import { SEED_PASSWORD, type SeedName } from '../standin/seeds';
import type { World } from '../standin/world';
import { field, heading, link, submit } from './forms';
import { button, openAccountSecurity, openScreen, signIn, submitLogin, tab } from './member';
import { closeBrowser, isInSight, onPhone, resizePhone, roomAboveButtons, until } from './phone';

afterAll(closeBrowser);

const TENDAI = 'tendai@livoza.example';
const SMALL = { width: 360, height: 640 };
const KEYBOARD = 270;

const memberOf = ({ members }: World, email: string) => {
  const member = members.find((one) => one.email === email);
  if (!member) throw new Error('Nobody is there.');
  return member;
};

function askWhomToMeet({ dates }: World): number {
  const ask = { id: 901, member: 1, at: timeAhead(2, 16), city: 'Harare', isOpen: true, people: [2, 4] };
  dates?.asks.push(ask);
  return ask.id;
}

interface Choice {
  name: string;
  seed: SeedName;
  /** Goes there, and tells what has to be in sight. */
  open: (page: Page, world: World) => Promise<Locator>;
}

const CHOICES: readonly Choice[] = [
  {
    name: 'the refusal of the matchmaker',
    seed: 'gates',
    open: async (page, world) => {
      const newcomer = memberOf(world, 'newcomer@livoza.example');
      const ready = memberOf(world, 'ready@livoza.example');
      newcomer.profile = { ...ready.profile, status: 'draft' };
      newcomer.photos = ready.photos;
      await submitLogin(page, 'newcomer@livoza.example');
      await heading(page, 'Review and launch').waitFor();
      await button(page, 'Back').click();
      await heading(page, 'When are you usually free?').waitFor();
      await button(page, 'Back').click();
      return button(page, 'No thanks');
    },
  },
  {
    name: "the last answer of the day's first question",
    seed: 'harare',
    open: async (page, world) => {
      memberOf(world, TENDAI).daily.answers = {};
      await signIn(page, TENDAI);
      await tab(page, 'Daily').click();
      return page.getByRole('radio').last();
    },
  },
  {
    name: 'the way on from the longest sign-up, still empty',
    seed: 'empty',
    open: async (page) => {
      await button(page, 'Create account').click();
      await link(page, 'Sign up with username').click();
      return button(page, 'Create username account');
    },
  },
  {
    name: 'the way on from a sign-up that is filled in, once the keyboard has gone',
    seed: 'empty',
    open: async (page) => {
      await button(page, 'Create account').click();
      await button(page, 'Continue with email').click();
      await resizePhone(page, { ...SMALL, keyboard: KEYBOARD });
      await field(page, 'Confirm password').fill(SEED_PASSWORD);
      await field(page, 'Password').fill(SEED_PASSWORD);
      await field(page, 'Email address').fill('chipo@mail.example');
      await resizePhone(page, SMALL);
      return button(page, 'Create account').last();
    },
  },
  {
    name: 'the way on from a log-in that is filled in, once the keyboard of the smallest phone has gone',
    seed: 'empty',
    open: async (page) => {
      const smallest = { width: 320, height: 568 };
      await button(page, 'Sign in').click();
      await button(page, 'Log in with username').click();
      await resizePhone(page, { ...smallest, keyboard: KEYBOARD });
      await field(page, 'Username').fill('farai_m');
      await field(page, 'Password').fill(SEED_PASSWORD);
      await resizePhone(page, smallest);
      return button(page, 'Log in');
    },
  },
  {
    name: 'the note of somebody who leaves, above the keyboard',
    seed: 'harare',
    open: async (page) => {
      await signIn(page, TENDAI);
      await openAccountSecurity(page);
      await page.getByRole('button', { name: 'Request account deletion' }).click();
      const note = field(page, "Anything else you'd like to share?");
      await note.click();
      await resizePhone(page, { ...SMALL, keyboard: KEYBOARD });
      await until('the pause is in sight with it', () => isInSight(button(page, 'Pause my account instead')));
      return note;
    },
  },
  {
    name: 'the time of a date that the member is asked about, when only the saved one shows,',
    seed: 'dates',
    open: async (page, world) => {
      const date = arrangeDate(world, [memberOf(world, TENDAI).id, memberOf(world, 'rudo@livoza.example').id]);
      await signIn(page, TENDAI);
      await button(page, 'Say yes').click();
      await button(page, 'Have a look').click();
      world.faults.push({ path: `/dates/${date.id}`, times: 1, status: 500 });
      for (const state of ['background', 'active']) await page.evaluate(`phone.emit('appState', '${state}')`);
      await page.getByText('It may have changed.').last().waitFor();
      return page.getByText(/ · Harare$/).filter({ visible: true });
    },
  },
  {
    name: 'the “no” to everybody whom the member could meet',
    seed: 'dates',
    open: async (page, world) => {
      askWhomToMeet(world);
      await signIn(page, TENDAI);
      await tab(page, 'Meets').click();
      return button(page, 'Not this time');
    },
  },
  {
    name: 'the same “no” on the screen that a notification opens',
    seed: 'dates',
    open: async (page, world) => {
      const askId = askWhomToMeet(world);
      await signIn(page, TENDAI);
      await openScreen(page, 'DateAsk', { askId });
      return button(page, 'Not this time');
    },
  },
  {
    name: "what comes after the photo of the day's first introduction",
    seed: 'harare',
    open: async (page) => {
      await signIn(page, TENDAI);
      await tab(page, 'Daily').click();
      await button(page, 'Got it').click();
      return page.getByText('Ready to introduce families').filter({ visible: true }).first();
    },
  },
];

test.each(CHOICES)('$name lies in sight', ({ seed, open }) =>
  onPhone(seed, async ({ page, standin }) => {
    await resizePhone(page, SMALL);
    const choice = await open(page, standin.world);
    await choice.waitFor();
    await until('it is in sight', () => isInSight(choice));
  }),
);

interface Asked {
  given: Partial<ArrangedDate>;
  mine?: Partial<ArrangedDate['sides'][0]>;
  question: string;
  last: string | RegExp;
  /** What it celebrates before. */
  moment?: string;
}

const FAR_PLACE = { id: 7, name: 'Jacaranda Bakery and Breakfast Room', address: 'Borrowdale Village Walk' };
const OTHER_PLACE = { id: 2, name: 'The Tea Garden', address: '14 Lanark Road, Avondale' };

const ASKED: readonly Asked[] = [
  {
    given: { phase: 'second_asked', kind: 'invite' },
    question: 'Rudo asked you',
    last: /^Answer by /,
    moment: 'Have a look',
  },
  { given: { phase: 'today' }, question: 'Still coming?', last: "I'm coming", moment: 'See the date' },
  { given: { phase: 'now' }, question: "It's a date", last: "I'm here", moment: 'See the date' },
  { given: { phase: 'place_check', suggested: OTHER_PLACE }, question: 'Rudo said yes', last: /^Answer by / },
  { given: { phase: 'past' }, question: 'Did you meet?', last: "I didn't go" },
  { given: { phase: 'past' }, mine: { feedback: 'met' }, question: 'See Rudo again?', last: 'Not this time' },
];

test('whatever a date asks lies in sight with its last answer, and nobody has to scroll', () =>
  onPhone('dates', async ({ page, standin: { world } }) => {
    const [tendai, rudo] = [memberOf(world, TENDAI).id, memberOf(world, 'rudo@livoza.example').id];
    await resizePhone(page, SMALL);
    await signIn(page, TENDAI);
    for (const { given, mine, question, last, moment } of ASKED) {
      const members = given.kind === 'invite' ? ([rudo, tendai] as const) : ([tendai, rudo] as const);
      const date = Object.assign(arrangeDate(world, members, { ...given, place: FAR_PLACE }), given);
      Object.assign(date.sides[0], mine);
      date.sides[1].coming = true;
      await openScreen(page, 'DateSlot', { dateId: date.id });
      if (moment) await button(page, moment).click();
      for (const words of [question, last]) {
        const shown = page.getByText(words, { exact: true }).filter({ visible: true });
        await shown.waitFor();
        await until(`“${words}” is in sight`, () => isInSight(shown));
      }
      await button(page, 'Back').click();
    }
  }));

test('the button of a sheet lies right above the keyboard', () =>
  onPhone('harare', async ({ page }) => {
    await signIn(page, TENDAI);
    await tab(page, 'Likes').click();
    await page.getByRole('tab', { name: 'You Liked' }).click();
    await button(page, 'Reach out to Munashe').click();
    const send = button(page, 'Send message');
    await send.waitFor();
    await resizePhone(page, { width: 390, height: 844, keyboard: 340 });
    // The sheet has come to rest.
    await page.waitForTimeout(450);
    const room = await roomAboveButtons(send);
    expect(room).toBeGreaterThan(8);
    expect(room).toBeLessThan(24);
  }));

test.each([SMALL, { width: 320, height: 568 }])(
  'a new password and its rules lie in sight together at $height',
  (size) =>
    onPhone('empty', async ({ page }) => {
      await resizePhone(page, size);
      await button(page, 'Create account').click();
      await button(page, 'Continue with email').click();
      await field(page, 'Password').click();
      await resizePhone(page, { ...size, keyboard: KEYBOARD });
      const lastRule = page.getByRole('list', { name: 'Password rules' }).getByRole('listitem').last();
      await until('the last rule is in sight', () => isInSight(lastRule));
      expect(await isInSight(field(page, 'Password'))).toBe(true);
    }),
);

test('the rules of a new password lie in sight when the keyboard has stayed since the code', () =>
  onPhone('harare', async ({ page }) => {
    const smallest = { width: 320, height: 568 };
    await resizePhone(page, smallest);
    await button(page, 'Sign in').click();
    await button(page, 'Continue with email').click();
    await link(page, 'Forgot password?').click();
    await resizePhone(page, { ...smallest, keyboard: KEYBOARD });
    await submit(page, { 'Email address': TENDAI }, 'Send verification code');
    await submit(page, { '6-digit code': '123456' }, 'Verify code');
    const lastRule = page.getByRole('list', { name: 'Password rules' }).getByRole('listitem').last();
    await until('the last rule is in sight', () => isInSight(lastRule));
    expect(await isInSight(field(page, 'New password'))).toBe(true);
  }));
