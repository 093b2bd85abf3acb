import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { field, heading } from './forms';
import { button } from './member';

/** Where whoever has no profile yet arrives. */
export const FIRST_QUESTION = "What's your first name?";

/** Presses Continue, or another way on. */
export const goOn = (page: Page, label = 'Continue'): Promise<void> => button(page, label).click();

const radio = (page: Page, label: string) => page.getByRole('radio', { name: label, exact: true });
const checkbox = (page: Page, label: string) => page.getByRole('checkbox', { name: label, exact: true });

const choose = (label: string) => (page: Page) => radio(page, label).click();

const chooseHidden = (label: string) => async (page: Page) => {
  await radio(page, label).click();
  await checkbox(page, 'Visible on profile').click();
};

const chooseAll = (labels: readonly string[]) => async (page: Page) => {
  for (const label of labels) await checkbox(page, label).click();
};

const PORTRAITS = join(__dirname, '..', 'standin', 'photos');

/** Picks photos in the phone's library, which a button opens, and takes each as the cropper shows it. */
export async function pickPhotos(page: Page, opener: string, names: readonly string[]): Promise<void> {
  const chooser = page.waitForEvent('filechooser');
  await button(page, opener).click();
  await (await chooser).setFiles(names.map((name) => join(PORTRAITS, `${name}-full.jpg`)));
  for (const _ of names) {
    await button(page, 'Done').click();
    await button(page, 'Use').click();
  }
}

export async function addPhotos(page: Page, names: readonly string[]): Promise<void> {
  await pickPhotos(page, 'Add photos', names);
  await heading(page, 'Upload your best photos').waitFor();
}

async function turnToBirthday(page: Page): Promise<void> {
  const turn = async (wheel: string, row: string) => {
    const list = page.getByRole('listbox', { name: wheel });
    await list.focus();
    await list.press('Home');
    for (let step = 0; step < 120; step += 1) {
      if (await list.getByRole('option', { name: row, exact: true, selected: true }).count()) return;
      await list.press('ArrowDown');
    }
  };
  await turn('Year', '1998');
  await turn('Month', 'March');
  await turn('Day', '14');
}

interface WizardPage {
  title: string;
  fill: (page: Page) => Promise<unknown>;
  /** The way on, where it isn't Continue; none: the answer itself leads on. */
  next?: string | null;
}

/** Every question in its order, and how one new member answers it. */
export const PAGES: readonly WizardPage[] = [
  {
    title: FIRST_QUESTION,
    fill: async (page) => {
      await field(page, 'First name').fill('Chipo');
      await field(page, 'Phone number (optional)').fill('+263 771 234 567');
    },
  },
  { title: "When's your birthday?", fill: turnToBirthday },
  { title: "What's your gender?", fill: choose('Female') },
  { title: 'Who do you want to date?', fill: chooseAll(['Men']) },
  { title: 'Where are you based?', fill: (page) => page.getByText('Harare').waitFor() },
  { title: "What's your relationship style?", fill: choose('Monogamy') },
  { title: 'How do you describe your ethnicity?', fill: chooseHidden('African') },
  { title: 'Do you have children?', fill: choose("Don't have children") },
  { title: 'What are your family plans?', fill: choose('Open to children') },
  { title: 'What are your religious beliefs?', fill: chooseHidden('Catholic') },
  { title: 'Do you drink?', fill: choose('Socially') },
  { title: 'What are you looking for?', fill: choose('Long-term') },
  {
    title: 'Share a short bio',
    fill: (page) => field(page, 'Your bio').fill('Teacher, choir alto & slow cook.'),
  },
  { title: 'Add your interests', fill: chooseAll(['Music', 'Cooking', 'Hiking']) },
  { title: 'Upload your best photos', fill: (page) => addPhotos(page, ['chipo-1', 'chipo-2']) },
  { title: 'How tall are you?', fill: (page) => field(page, 'Height in centimetres').fill('168') },
  {
    title: 'Add your school or institution',
    fill: async (page) => {
      await page.getByRole('button', { name: 'Choose from list' }).click();
      await radio(page, 'Midlands State University').click();
      await radio(page, 'Senior').click();
    },
  },
  {
    title: 'Choose your prompts',
    fill: async (page) => {
      await button(page, 'My totem is…').click();
      await field(page, 'Your answer').fill('Soko, and proud of it');
      await button(page, 'Save prompt').click();
    },
  },
  {
    title: 'Never miss a message from someone great',
    fill: async (page) => {
      await button(page, 'Enable notifications').click();
      await button(page, 'Notifications are on').waitFor();
    },
  },
  { title: 'Add a song to your profile', fill: async () => {}, next: 'Maybe later' },
  {
    title: 'Let Livoza find you matches?',
    fill: (page) => button(page, 'Yes, find me matches').click(),
    next: null,
  },
  { title: 'When are you usually free?', fill: chooseAll(['Wednesday 6 PM', 'Sunday 2 PM']) },
];

export async function answerPage(page: Page, title: string): Promise<void> {
  const question = PAGES.find((one) => one.title === title);
  if (!question) throw new Error(`Nobody asks "${title}".`);
  await heading(page, title).waitFor();
  await question.fill(page);
  if (question.next !== null) await goOn(page, question.next);
}

/** Answers the questions from one on, until another or the review has come. */
export async function answerPages(page: Page, from = FIRST_QUESTION, until = 'Review and launch'): Promise<void> {
  const first = PAGES.findIndex(({ title }) => title === from);
  for (const { title } of PAGES.slice(first)) {
    if (title === until) break;
    await answerPage(page, title);
  }
  await heading(page, until).waitFor();
}
