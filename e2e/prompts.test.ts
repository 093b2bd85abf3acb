import type { Page } from 'playwright-core';
import { addMessage } from '../standin/conversations';
import type { Member } from '../standin/members';
import { addMatch } from '../standin/relations';
import { heading } from './forms';
import { button, openScreen, signIn, submitLogin, tab } from './member';
import { closeBrowser, inNoTime, letPass, onPhone, type Phone, until } from './phone';

afterAll(closeBrowser);

const TENDAI = 'tendai@livoza.example';

/** Tendai, whom the app may ask things; `prepare` says what there is to ask. */
const whenAsked = (prepare: (member: Member, phone: Phone) => unknown, journey: (phone: Phone) => Promise<void>) =>
  onPhone(
    'harare',
    async (phone) => {
      const tendai = phone.standin.world.members.find(({ email }) => email === TENDAI);
      if (!tendai) throw new Error('Tendai has moved.');
      // Otherwise the invitation to add a song comes first.
      tendai.songs.blockedMessage = 'You can add a song again in March.';
      await prepare(tendai, phone);
      await phone.page.clock.install();
      await phone.restart();
      await signIn(phone.page, TENDAI);
      await journey(phone);
    },
    { asks: true },
  );

/** The app has been open for a while when the member comes to a quiet tab, and stays there. */
async function settleOn(page: Page, name: string): Promise<void> {
  await tab(page, name).waitFor();
  await letPass(page, 9);
  await tab(page, name).click();
  await letPass(page, 4);
}

const ASKED_BY_PROMPTS = /^\/(matchmaker|labs|app-rating|dates|profiles\/me\/song)/;

test('a member who was never verified is invited once on this phone', () =>
  whenAsked(
    (tendai) => {
      tendai.verification = 'none';
    },
    async ({ page, restart }) => {
      await tab(page, 'Likes').click();
      await page.clock.runFor(1500);
      await heading(page, 'Get verified').waitFor();
      await button(page, 'Not now').last().click();
      await restart();
      await settleOn(page, 'Matches');
      expect(await heading(page, 'Get verified').count()).toBe(0);
    },
  ));

test('an invitation to add a song waits for a service that answers, and leads to the editor', () =>
  whenAsked(
    (tendai) => {
      tendai.songs.blockedMessage = null;
    },
    async ({ page, standin }) => {
      await tab(page, 'Profile').waitFor();
      await letPass(page, 9);
      standin.world.faults.push({ path: '/profiles/me/song', times: 1, status: 400 });
      await tab(page, 'Likes').click();
      await letPass(page, 4);
      expect(await heading(page, 'Add a song to your profile').count()).toBe(0);
      expect(standin.world.faults).toEqual([]);
      await settleOn(page, 'Matches');
      await heading(page, 'Add a song to your profile').waitFor();
      await button(page, 'Add a song').click();
      await heading(page, 'Song').waitFor();
    },
  ));

test('an old build is told of the new one, and not again at the next start', () =>
  whenAsked(
    async (_tendai, { steer }) => {
      await steer({ update: { channel: 'production-play' }, app: { buildNumber: '70' } });
    },
    async ({ page, restart }) => {
      await settleOn(page, 'Matches');
      await heading(page, 'A new version of Livoza is ready').waitFor();
      await button(page, 'Update on Google Play').click();
      expect(await page.evaluate('phone.log')).toContain('open market://details?id=app.livoza.mobile');
      await restart();
      await settleOn(page, 'Likes');
      expect(await heading(page, 'A new version of Livoza is ready').count()).toBe(0);
    },
  ));

test('the questions of the service are answered one by one, and sent again when the network was lost', () =>
  whenAsked(
    (_tendai, { standin }) => {
      const options = ['Yes', 'No'].map((label) => ({ id: label.toLowerCase(), label }));
      standin.world.questions.set = {
        title: 'Two quick questions',
        body: 'They help us choose what comes next.',
        highlight: 'Nobody else sees your answers.',
        start_label: 'Start',
        later_label: 'Maybe later',
        questions: [
          { id: 'voice', text: 'Would you send voice notes?', options },
          { id: 7, text: 'Would you meet by video first?', options: options.map(({ label }, id) => ({ id, label })) },
        ],
      };
    },
    async ({ page, standin }) => {
      await settleOn(page, 'Likes');
      // Whatever comes in its place isn't tapped with it.
      await button(page, 'Start').dblclick();
      await page.getByText('1 of 2').waitFor();
      await button(page, 'Yes').dblclick();
      standin.world.faults.push({ path: '/labs/question-set/answers', times: 5, status: 503 });
      await page.getByText('2 of 2').waitFor();
      await button(page, 'No').click();
      await letPass(page, 30);
      await button(page, 'Try again').waitFor();
      standin.world.faults.length = 0;
      await button(page, 'Try again').click();
      await button(page, 'Done').click();
      expect(standin.world.questions.answers).toEqual([{ member: 1, answers: { voice: 'yes', 7: 1 } }]);
    },
  ));

test('after a good conversation the app asks how it is liked, and hears what to mend', () =>
  whenAsked(
    async (_tendai, { steer, standin }) => {
      standin.world.questions.rating = true;
      await steer({ update: { channel: 'production-play' }, app: { buildNumber: '99' } });
    },
    async ({ page, standin }) => {
      const { world } = standin;
      const match = addMatch(world, [1, 9]);
      for (let turn = 0; turn < 5; turn += 1)
        addMessage(world, match, { from: turn % 2 ? 1 : 9, body: `Word ${turn}` });
      await openScreen(page, 'Chat', { matchId: match.id });
      await page.getByLabel('Message', { exact: true }).fill('See you on Saturday!');
      await button(page, 'Send').click();
      await until('it is sent', () => match.messages.length === 6);
      await button(page, 'Back').click();
      await page.clock.runFor(2000);
      await heading(page, 'Enjoying Livoza?').waitFor();
      await button(page, 'Not really').dblclick();
      await page.getByRole('textbox', { name: 'What should we fix?' }).fill('  Bigger letters, please.  ');
      await inNoTime(page, async () => {
        await button(page, 'Send').last().click();
        await page.getByText('Thank you. We read every one.').waitFor();
      });
      await page.clock.runFor(1500);
      await page.getByText('Thank you. We read every one.').waitFor({ state: 'detached' });
      // Nobody is kept waiting for its answer.
      await until('the service has the words', () => world.questions.ratings[0]?.answers.length === 2);
      expect(world.questions.ratings).toMatchObject([
        {
          trigger: 'conversation',
          answers: [
            { answer: 'no', feedback: null },
            { answer: 'no', feedback: 'Bigger letters, please.' },
          ],
        },
      ]);
    },
  ));

test('a happy moment far from the tabs is asked about on the way back, also for who came in through a gate', () =>
  onPhone('harare', async ({ page, standin: { world }, steer, restart, emit }) => {
    const [tendai] = world.members;
    if (!tendai) throw new Error('Tendai has moved.');
    world.questions.rating = true;
    await steer({ update: { channel: 'production-play' }, app: { buildNumber: '99' } });
    await page.clock.install();
    await restart();
    tendai.status = 'suspended';
    await submitLogin(page, TENDAI);
    await heading(page, 'Account Suspended').waitFor();
    tendai.status = 'active';
    await page.clock.runFor(61_000);
    await openScreen(page, 'Settings', {});

    const match = addMatch(world, [1, 9]);
    for (let turn = 0; turn < 5; turn += 1) addMessage(world, match, { from: turn % 2 ? 1 : 9, body: `Word ${turn}` });
    await emit('pushOpened', { identifier: 'word', data: { type: 'message', match_id: match.id } });
    await page.getByText('Word 4').waitFor();
    await page.getByLabel('Message', { exact: true }).fill('See you on Saturday!');
    await button(page, 'Send').click();
    await until('it is sent', () => match.messages.length === 6);
    for (const _screen of ['Chat', 'Settings']) {
      await button(page, 'Back').last().click();
      await letPass(page, 2);
    }
    await heading(page, 'Enjoying Livoza?').waitFor();
  }));

test('the matchmaker waits for an answer, also when the first one is lost', () =>
  whenAsked(
    (tendai) => {
      tendai.matchmaker = null;
    },
    async ({ page, standin }) => {
      await settleOn(page, 'Likes');
      await page.clock.runFor(5000);
      await heading(page, 'Let Livoza find you matches?').waitFor();
      await page.keyboard.press('Escape');
      standin.world.faults.push({ path: '/matchmaker/answer', times: 1, status: 500 });
      await button(page, 'Yes, find me matches').click();
      await page.getByText("We couldn't save your choice.").waitFor();
      await button(page, 'Yes, find me matches').click();
      await heading(page, 'Let Livoza find you matches?').waitFor({ state: 'detached' });
      expect(standin.world.members[0]?.matchmaker).toBe(true);
    },
  ));

test('a member of long ago adds a height', () =>
  whenAsked(
    (tendai) => {
      tendai.profile.height_cm = null;
    },
    async ({ page, standin }) => {
      await heading(page, 'A couple of profile details').waitFor();
      await page.getByLabel('Height in centimetres').pressSequentially('1a81');
      await page.getByText('5\'11" · 1.81 m').waitFor();
      await button(page, 'Save details').click();
      await heading(page, 'A couple of profile details').waitFor({ state: 'detached' });
      await until('it is stored', () => standin.world.members[0]?.profile.height_cm === 181);
    },
  ));

test('a question waits while the member writes, and comes once they are done', () =>
  whenAsked(
    (tendai) => {
      tendai.matchmaker = null;
    },
    async ({ page }) => {
      const question = heading(page, 'Let Livoza find you matches?');
      // Otherwise the question may come before they have begun.
      await inNoTime(page, async () => {
        await tab(page, 'Likes').click();
        await page.getByRole('tab', { name: 'You Liked' }).click();
        await button(page, 'Reach out to Munashe').click();
        await page.getByLabel('Message to Munashe').fill('Which bridge');
      });
      await letPass(page, 20);
      expect(await question.count()).toBe(0);
      await button(page, 'Close message').click();
      await letPass(page, 6);
      await question.waitFor();
    },
  ));

test('missing details that the service reports late are not asked for over a chat', () =>
  whenAsked(
    (tendai) => {
      tendai.profile.height_cm = null;
    },
    async ({ page, restart, standin }) => {
      const question = heading(page, 'A couple of profile details');
      await button(page, 'Not now').first().click();
      let answer = () => {};
      const held = new Promise<void>((resolve) => {
        answer = resolve;
      });
      await page.route(/bootstrap|profiles\/me/, async (route) => {
        await held;
        await route.continue();
      });
      await restart();
      await openScreen(page, 'Chat', { matchId: standin.world.matches[0]?.id });
      await page.getByLabel('Message', { exact: true }).fill('See you');
      const told = page.waitForResponse(/bootstrap|status-bundle/);
      answer();
      await told;
      await letPass(page, 5);
      expect(await question.count()).toBe(0);
      await button(page, 'Back').click();
      await question.waitFor();
    },
  ));

test('in two ordinary minutes the service is asked no more than needed', () =>
  onPhone(
    'harare',
    async ({ page, restart }) => {
      const calls: string[] = [];
      page.on('request', (request) => {
        const { pathname } = new URL(request.url());
        if (ASKED_BY_PROMPTS.test(pathname) && request.method() !== 'OPTIONS') {
          calls.push(`${request.method()} ${pathname}`);
        }
      });
      await page.clock.install();
      await restart();
      await signIn(page, TENDAI);
      await letPass(page, 10);
      await tab(page, 'Likes').click();
      await letPass(page, 10);
      await button(page, 'Not now').last().click();
      for (const name of ['Matches', 'Profile', 'Likes', 'Matches', 'Profile']) {
        await tab(page, name).click();
        await letPass(page, 20);
      }
      expect(await page.getByRole('dialog').count()).toBe(0);
      expect(calls.sort()).toEqual([
        'GET /dates',
        'GET /dates/popup',
        'GET /matchmaker/state',
        'GET /matchmaker/state',
        'GET /profiles/me/song',
        'GET /profiles/me/song',
      ]);
    },
    { asks: true },
  ));
