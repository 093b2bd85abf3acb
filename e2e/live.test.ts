/*
 * Checks what reaches an app that is already in use or is started from outside: live events that
 * move the badges, and pushes that open screens. Other members act through their own phones or
 * directly in the world, while emit and steer play the part of the phone's system. The tests
 * follow one app through many states, so each step builds on the badge, screen or push before it.
 */
import { addMessage } from '../standin/conversations';
import { addMatch, matchBetween } from '../standin/relations';
import { TestPhone } from '../standin/testPhone';
import { answerAlert, field, heading } from './forms';
import { readPhone } from './lab';
import { button, signIn, submitLogin, tab } from './member';
import { closeBrowser, onPhone } from './phone';

afterAll(closeBrowser);

const TENDAI = 'tendai@livoza.example';
const VIMBAI = 11;
const RUVARASHE = 12;

test('badges follow what the others do, and a photo that is taken away is told', () =>
  onPhone('harare', async ({ page, standin, emit }) => {
    await signIn(page, TENDAI);
    await tab(page, 'Matches, 5').waitFor();
    const chipo = await new TestPhone(standin).signIn('chipo@livoza.example');
    const match = matchBetween(standin.world, 1, 4)?.id;
    await chipo.ask('POST', `/messages/${match}`, { body: 'Saturday it is' });
    // Chipo's new message lifts the badge from 5 to 6. When she ends the match it falls to 4, as
    // both of her unread messages go with it.
    await tab(page, 'Matches, 6').waitFor();
    await chipo.ask('POST', `/account/matches/${match}/unmatch`);
    await tab(page, 'Matches, 4').waitFor();
    await chipo.ask('POST', '/standin/inbox', { member: TENDAI, body: 'Thank you for your report.' });
    await tab(page, 'Profile, 2').waitFor();

    // The page's clock is taken over here so that the time after the return can be skipped below.
    await page.clock.install();
    await emit('appState', 'background');
    const rudo = await new TestPhone(standin).signIn('rudo@livoza.example');
    // Sent while the app is in the background, so it has to catch up once it is active again.
    await rudo.ask('POST', `/messages/${matchBetween(standin.world, 1, 2)?.id}`, { body: 'Are you there?' });
    await emit('appState', 'active');
    // Runs the timers that are due within five seconds without waiting for them. The new message
    // then makes 5 of the 4.
    await page.clock.fastForward(5_000);
    await tab(page, 'Matches, 5').waitFor();

    await chipo.ask('POST', '/standin/photos/reject', { member: TENDAI });
    await page.getByText('One of your photos was removed').waitFor();
    await button(page, 'Review photos').click();
    await page.getByRole('tab', { name: 'Profile', selected: true }).waitFor();

    // Comes last because reading the stores leaves the app.
    const kept = await readPhone(page, standin.origin);
    // The remaining photo must be found, which shows that the text really holds the phone's data.
    // Only then does it mean something that the ended chat and the removed photo are missing.
    expect(kept).toContain('tendai-2');
    expect(['Saturday it is', 'tendai-1'].filter((text) => kept.includes(text))).toEqual([]);
  }));

test('a tapped push opens its screen once, wherever it finds the app, and waits for the gates', () =>
  onPhone('harare', async ({ page, standin, restart, emit, steer }) => {
    const reported: string[] = [];
    // Listens before the first restart, so that the report of the launching push is caught as
    // well.
    page.on('request', (request) => {
      if (request.url().endsWith('/app/notification-opened')) reported.push(request.postDataJSON().nid);
    });
    // The number is padded with zeros to 32 characters, so push 3 ends in 3 after 31 zeros. Number
    // turns it back for the comparison at the end.
    const push = (number: number, data: Record<string, unknown>) => ({
      identifier: `push-${number}`,
      data: { nid: String(number).padStart(32, '0'), ...data },
    });
    const matchId = String(matchBetween(standin.world, 1, 2)?.id);
    const toChat = push(1, { type: 'message', match_id: matchId });

    // Set before the restart, because the app asks for the push that launched it while it starts.
    await steer({ launchPush: toChat });
    await restart();
    await submitLogin(page, TENDAI);
    // Nobody was signed in at the launch, so the push had to wait for the login and still lead to
    // the chat.
    await field(page, 'Message').waitFor();

    await emit('pushOpened', push(2, { type: 'like' }));
    await page.getByRole('tab', { name: 'Likes', selected: true }).waitFor();
    // The system delivers the one that started the app again.
    await emit('pushOpened', toChat);
    // The Likes tab stays selected: the push that was already handled must not open the chat a
    // second time.
    await page.getByRole('tab', { name: 'Likes', selected: true }).waitFor();
    await emit('appState', 'background');
    await emit('pushOpened', push(3, { type: 'communication', thread_id: 7 }));
    await emit('appState', 'active');
    await heading(page, 'Message').waitFor();

    await steer({ launchPush: push(4, { type: 'verification_prompt' }) });
    // The wait begins before the restart, or the report could be sent before anybody listens.
    const lastReport = page.waitForRequest('**/app/notification-opened');
    await restart();
    await heading(page, 'Face Verification').waitFor();
    await lastReport;
    // Four pushes give four reports in order. The one that was delivered twice adds no fifth.
    expect(reported.map(Number)).toEqual([1, 2, 3, 4]);
    // Every fresh start of the app's code is given it anew.
    await restart();
    // The same launching push is still set, yet the app must begin at its usual tab and not at the
    // verification.
    await page.getByRole('tab', { name: 'For You', selected: true }).waitFor();
  }));

test('a push about a match that is news to the phone leads to a chat with somebody who can be looked at and blocked', () =>
  onPhone('harare', async ({ page, standin: { world }, emit, restart, steer }) => {
    // Makes the match in the service's world, so that its id can go into a push before the phone
    // has it in its list.
    const meet = (person: number) => addMatch(world, [1, person]).id;
    const toChat = (match_id: number) => ({
      identifier: `match-${match_id}`,
      data: { type: 'match', destination: { open: 'chat', match_id } },
    });
    // The button needs the other person's name, and Block is found on the profile. Both must work
    // although the match came only by push.
    const opensProfileOf = async (name: string) => {
      await page.getByRole('button', { name: `${name}, open profile` }).click();
      await button(page, 'Block').waitFor();
    };

    await steer({ launchPush: toChat(meet(VIMBAI)) });
    await restart();
    await submitLogin(page, TENDAI);
    await opensProfileOf('Vimbai');

    // The list of matches fails for good: who wrote is known all the same.
    world.faults.push({ path: '/matching/matches', times: Number.POSITIVE_INFINITY, status: 503 });
    const news = meet(RUVARASHE);
    const match = world.matches.find(({ id }) => id === news);
    // The chat gets a message here because the list of matches can no longer tell whom it is with.
    if (match) addMessage(world, match, { from: RUVARASHE, body: 'Hello there' });
    await emit('pushOpened', toChat(news));
    await opensProfileOf('Ruvarashe');

    // A report that is being written waits on its own screen.
    const report = page.getByRole('dialog', { name: 'Report Ruvarashe' });
    await button(page, 'Report').click();
    await report.getByRole('textbox').fill('She asks for money.');
    await emit('pushOpened', toChat(matchBetween(world, 1, 2)?.id ?? 0));
    // The pushed chat takes the place of the report on the screen, but what was written there has
    // to survive.
    await report.waitFor({ state: 'detached' });
    await page.getByRole('button', { name: 'Rudo, open profile' }).waitFor();
    // Leaves the chat with Rudo, which brings the report back with its text.
    await emit('hardwareBack', undefined);
    expect(await report.getByRole('textbox').inputValue()).toBe('She asks for money.');

    // So does a question, whose answer leaves the chat alone that came over it.
    await report.getByRole('textbox').fill('');
    // With an empty field, the back key takes the report away.
    await emit('hardwareBack', undefined);
    await report.waitFor({ state: 'detached' });
    await button(page, 'Unmatch').click();
    // The push arrives between the question and its answer. The answer must still end the match
    // with Ruvarashe and not the one with Chipo.
    await emit('pushOpened', toChat(matchBetween(world, 1, 4)?.id ?? 0));
    await answerAlert(page, 'Are you sure you want to unmatch with Ruvarashe?', 'Unmatch');
    const end = page.getByText('This conversation has ended').first();
    // Attached is enough here, because the ended chat lies under the one that was pushed over it.
    // It becomes visible only after Back.
    await end.waitFor({ state: 'attached' });
    await page.getByRole('button', { name: 'Chipo, open profile' }).waitFor();
    await button(page, 'Back').last().click();
    await end.waitFor();
  }));
