import type { Page } from 'playwright-core';
import { answerAlert, bodiesSentTo, field, heading, submit } from './forms';
import { button, openScreen, signIn, tab } from './member';
import { closeBrowser, holdAnswer, loseNetwork, onPhone, regainNetwork, until } from './phone';

afterAll(closeBrowser);

const TENDAI = 'tendai@livoza.example';

const openFromProfile = async (page: Page, row: string): Promise<void> => {
  await tab(page, 'Profile').click();
  await button(page, row).click();
};

test('a safety concern leaves nothing on the phone when it is given up, and waits in the form for a service that fails', () =>
  onPhone('harare', async ({ page, standin, emit, restart }) => {
    const { faults, reports } = standin.world;
    await signIn(page, TENDAI);
    const open = async () => {
      await openFromProfile(page, 'Safety');
      await page.getByRole('button', { name: 'Report a Safety Concern' }).click();
      await heading(page, 'Report an Issue').waitFor();
    };
    await open();
    expect(await page.getByRole('radio').count()).toBe(7);
    await page.getByRole('radio', { name: 'Feeling unsafe on a date' }).click();
    await field(page, 'Describe what happened').fill('He knows where I live.');
    const tapPush = (identifier: string) => emit('pushOpened', { identifier, data: { type: 'match' } });
    for (const leave of [
      () => tapPush('1'),
      () => emit('hardwareBack', undefined),
      () => button(page, 'Back').click(),
    ]) {
      await leave();
      await answerAlert(page, 'Leave without sending?', 'Keep writing');
    }
    expect(await field(page, 'Describe what happened').inputValue()).toBe('He knows where I live.');
    await tapPush('2');
    await answerAlert(page, 'Leave without sending?', 'Discard');
    await page.getByRole('tab', { name: 'Matches', selected: true }).waitFor();
    await open();
    await field(page, 'Describe what happened').fill('He knows where I live.');
    await restart();
    await open();
    expect(await field(page, 'Describe what happened').inputValue()).toBe('');
    expect(await page.evaluate(() => JSON.stringify(localStorage))).not.toContain('He knows');
    await page.getByRole('radio', { name: 'Feeling unsafe on a date' }).click();
    await field(page, 'Describe what happened').fill(' He followed me to the kombi. ');
    faults.push({ path: '/reports', method: 'POST', times: 1, status: 400, body: { detail: 'Please try later.' } });
    await button(page, 'Submit Report').click();
    await answerAlert(page, 'Please try later.');
    const isOpen = () => field(page, 'Describe what happened').isEditable();
    const refuseReport = holdAnswer(standin.world, { path: '/reports', method: 'POST', status: 500 });
    await button(page, 'Submit Report').click();
    // What would be written now is in no report.
    await until('the text is closed', async () => !(await isOpen()));
    await button(page, 'Back').click();
    refuseReport();
    await until('the text is open again', isOpen);
    // What the member was asked about has failed since: they keep their words.
    await answerAlert(page, "Leave before it's sent?", 'Leave');
    await answerAlert(page, 'Report failed');
    const letReportGo = holdAnswer(standin.world, { path: '/reports', method: 'POST' });
    await button(page, 'Submit Report').click();
    await button(page, 'Back').click();
    await answerAlert(page, "Leave before it's sent?", 'Stay');
    letReportGo();
    await heading(page, 'Report Submitted').waitFor();
    await button(page, 'Go Back').click();
    await page.getByRole('button', { name: 'Report a Safety Concern' }).click();
    expect(await field(page, 'Describe what happened').inputValue()).toBe('');
    const concern = { from: 1, to: null, reason: 'safety', details: 'He followed me to the kombi.' };
    expect(reports).toEqual([concern]);
    await restart();

    for (const answer of ['Report Submitted', 'Already reported']) {
      await openScreen(page, 'SOSReport', { reportedUserId: 2, hasSong: true });
      await page.getByRole('radio', { name: 'Their song' }).click();
      await submit(page, { 'Describe what happened': 'Insults.' }, 'Submit Report');
      await heading(page, answer).waitFor();
      await button(page, 'Go Back').click();
    }
  }));

test('feedback that is still on its way when the member leaves takes no other screen away', () =>
  onPhone('harare', async ({ page }) => {
    const sent = bodiesSentTo(page, '/feedback');
    await signIn(page, TENDAI);
    await openScreen(page, 'Feedback', { category: 'praise' });
    await heading(page, 'Request a Feature').waitFor();
    await button(page, 'Back').click();
    await openScreen(page, 'Feedback', { category: 'bug_report' });
    await submit(page, { Subject: '  ' }, 'Submit');
    await answerAlert(page, 'Please enter a subject.');
    let release = () => {};
    const held = new Promise<void>((resolve) => {
      release = resolve;
    });
    await page.route('**/feedback', async (route) => {
      await held;
      await route.continue();
    });
    await submit(page, { Subject: ' Photos ', Details: 'They stay grey.' }, 'Submit');
    await button(page, 'Back').click();
    await answerAlert(page, "Leave before it's sent?", 'Leave');
    await openFromProfile(page, 'Safety');
    release();
    await answerAlert(page, "Your bug report has been submitted. We'll look into it.");
    await page.getByText('Safety Tips for Dates').waitFor();
    expect(sent).toEqual([{ category: 'bug_report', subject: 'Photos', description: 'They stay grey.' }]);
  }));

test('without a network the insights tell how the profile stands; the rest comes with the network, as far as it goes', () =>
  onPhone('harare', async ({ page }) => {
    await signIn(page, TENDAI);
    await page.route('**/subscriptions/premium-insights', async (route) => {
      const response = await route.fetch();
      await route.fulfill({ response, json: { ...(await response.json()), weekly_visibility: undefined } });
    });
    await loseNetwork(page);
    await openFromProfile(page, 'Insights');
    await page.getByText("You're offline. Dating Insights will refresh").waitFor();
    await page.getByLabel('Bio written. Done').waitFor();
    await regainNetwork(page);
    await page.getByText('Visibility Status').waitFor();
    expect(await page.getByText('Last 7 Days').count()).toBe(0);
    expect(await page.getByText('Refresh unavailable').count()).toBe(0);
  }));

test('an invite that could not be loaded is there with the next try, and is shared with its link and code', () =>
  onPhone('harare', async ({ page, standin }) => {
    await signIn(page, TENDAI);
    standin.world.faults.push({ path: '/referrals/me', times: 1, status: 400 });
    await openFromProfile(page, 'Invite Friends');
    await button(page, 'Try again').click();
    await button(page, 'Share invite link').click();
    const code = 'TENDAI1';
    const shared = `with my invite link: ${standin.origin}/phone?ref=${code} (or use code ${code})`;
    await until('the link is shared', async () => String(await page.evaluate('phone.log.at(-1)')).endsWith(shared));
  }));
