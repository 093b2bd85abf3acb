import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { writeToMember } from '../standin/inboxRoutes';
import type { Thread } from '../standin/world';
import { answerAlert, field, heading, hear } from './forms';
import { button, openScreen, signIn, tab } from './member';
import {
  closeBrowser,
  holdAnswer,
  loseNetwork,
  onPhone,
  type Phone,
  regainNetwork,
  roomAboveButtons,
  until,
} from './phone';

afterAll(closeBrowser);

const PICTURE = join(__dirname, '..', 'standin', 'photos', 'tendai-1-full.jpg');

const openInbox = async (page: Page): Promise<void> => {
  await tab(page, 'Profile').click();
  await button(page, 'Inbox').click();
};

const onInbox = (journey: (phone: Phone) => Promise<void>): Promise<void> =>
  onPhone('harare', async (phone) => {
    await signIn(phone.page, 'tendai@livoza.example');
    await openInbox(phone.page);
    await journey(phone);
  });

const row = (page: Page, start: string) => page.getByRole('button', { name: new RegExp(`^${start}`) });

function threadAbout({ standin }: Phone, subject: string): Thread {
  const thread = standin.world.threads.find((one) => one.subject === subject);
  if (!thread) throw new Error(`There is no thread about "${subject}".`);
  return thread;
}

async function attach(page: Page): Promise<void> {
  const chooser = page.waitForEvent('filechooser');
  await button(page, 'Attach screenshot or photo').click();
  await (await chooser).setFiles(PICTURE);
  await page.getByText('Photo ready to send').waitFor();
}

test('a notice is read once, also without a network, and its buttons lead only where they may', () =>
  onInbox(async (phone) => {
    const { page, standin, restart } = phone;
    const notice = threadAbout(phone, 'Meeting for the first time?');
    notice.actions = [
      {
        label: 'Win a prize',
        style: 'primary',
        destination: { open: 'url', url: 'https://livoza.example.evil.example' },
      },
      { label: 'Read more', style: 'secondary', destination: { open: 'url', url: 'https://localhost/safety' } },
      { label: 'Open my matches', style: 'primary', destination: { open: 'matches' } },
    ];
    const letThreadGo = holdAnswer(standin.world, { path: `/communications/threads/${notice.id}` });
    await row(page, 'Unread. Meeting').click();
    await page.getByRole('progressbar', { name: 'Loading message' }).waitFor();
    letThreadGo();
    await button(page, 'Read more').click();
    await until('the page was opened', () =>
      page.evaluate(() => (globalThis.phone as { log: string[] }).log.includes('open https://localhost/safety')),
    );
    expect(await button(page, 'Win a prize').count()).toBe(0);
    await page.getByLabel('This broadcast is read-only.').waitFor();
    expect(await field(page, 'Message').count()).toBe(0);
    await until('the notice is read', () => notice.unread === 0);
    await button(page, 'Back to inbox').click();
    await row(page, 'Meeting').waitFor();

    await restart();
    standin.world.faults.push({ path: '/communications', times: 100, cut: true });
    await openInbox(page);
    await row(page, 'Meeting').click();
    await page
      .getByText(/^Choose a public place/)
      .last()
      .waitFor();
    standin.world.faults.length = 0;
    await button(page, 'Back to inbox').click();
    await row(page, 'Meeting').click();
    await button(page, 'Open my matches').click();
    await tab(page, 'Matches').and(page.locator('[aria-selected="true"]')).waitFor();
  }));

test('a question with a photo reaches the team, and their answer shows while the member waits', () =>
  onInbox(async (phone) => {
    const { page, standin, emit, restart } = phone;
    await row(page, 'Contact Livoza').click();
    await field(page, 'Message').fill('It lies on its side.');
    expect(await roomAboveButtons(field(page, 'Message'))).toBeGreaterThan(8);
    await attach(page);
    expect(await button(page, 'Send message').isDisabled()).toBe(true);
    await field(page, 'Subject').fill('My photo');

    // The phone ends the app, and what was written is there again.
    await restart();
    await openInbox(page);
    await row(page, 'Contact Livoza').click();
    await page.getByText('Photo ready to send').waitFor();
    expect(await field(page, 'Message').inputValue()).toBe('It lies on its side.');

    standin.world.faults.push({
      path: '/communications/support',
      times: 1,
      status: 503,
      body: { detail: 'Back soon.' },
    });
    await button(page, 'Send message').click();
    await hear(page, 'Back soon.');
    const letMessageGo = holdAnswer(standin.world, { path: '/communications/support' });
    await button(page, 'Send message').click();
    await button(page, 'Back to inbox').click();
    letMessageGo();
    await page.getByRole('heading', { name: 'My photo' }).waitFor();
    await button(page, 'Open attached photo').click();
    await button(page, 'Close attached photo').click();
    const thread = threadAbout(phone, 'My photo');
    expect(thread.messages).toMatchObject([{ body: 'It lies on its side.', attachment: expect.any(String) }]);
    expect(standin.world.pictures.size).toBe(1);

    writeToMember(standin.world, thread, 'Turned it for you. Better?');
    await emit('pushReceived', { identifier: '1', data: { type: 'communication', thread_id: thread.id } });
    await page.getByText('Turned it for you. Better?').last().waitFor();
    await field(page, 'Message').fill('Perfect');
    await button(page, 'Back to inbox').click();
    await answerAlert(page, 'Leave without sending?', 'Keep writing');
    await button(page, 'Send message').click();
    await until('the answer arrived', () => thread.messages.at(-1)?.body === 'Perfect');

    await field(page, 'Message').fill('No, wait');
    await attach(page);
    await button(page, 'Back to inbox').click();
    await answerAlert(page, 'Leave without sending?', 'Discard');
    await row(page, 'My photo').click();
    await field(page, 'Message').waitFor();
    expect(await field(page, 'Message').inputValue()).toBe('');
    expect(thread.messages).toHaveLength(3);
  }));

test('an answer that came under another screen stays unread until its thread is in front again', () =>
  onInbox(async (phone) => {
    const { page, standin, emit } = phone;
    const thread = threadAbout(phone, 'Your profile photo was approved');
    await row(page, 'Your profile photo').click();
    await field(page, 'Message').waitFor();
    await emit('pushOpened', { identifier: 'word', data: { type: 'message', match_id: standin.world.matches[0]?.id } });
    await button(page, 'Back').waitFor();
    writeToMember(standin.world, thread, 'One more thing.');
    await emit('appState', 'background');
    await emit('appState', 'active');
    const counted = page.waitForResponse(/badge-counts/);
    await emit('pushReceived', { identifier: 'more', data: { type: 'communication', thread_id: thread.id } });
    await counted;
    expect(thread.unread).toBe(1);
    await button(page, 'Back').click();
    await page.getByText('One more thing.').last().waitFor();
    await until('the answer is read', () => thread.unread === 0);
  }));

test('an inbox and a ticket that failed without a network are there as soon as it is back', () =>
  onPhone('harare', async ({ page }) => {
    await signIn(page, 'tendai@livoza.example');
    for (const [screen, params, failure, content] of [
      ['MeetTicket', { eventId: 502 }, 'Ticket unavailable', 'Confirmed ticket'],
      ['Inbox', {}, "Couldn't load your inbox", 'Ask us anything.'],
    ] as const) {
      await loseNetwork(page);
      await openScreen(page, screen, params);
      await heading(page, failure).waitFor();
      await regainNetwork(page);
      await heading(page, failure).waitFor({ state: 'detached' });
      await page.getByText(content).waitFor();
      await button(page, 'Back').click();
    }
  }));
