import type { ProfileCard } from '../src/discovery/profileCard';
import type { World } from '../standin/world';
import { answerAlert, field, heading } from './forms';
import { button, openScreen, signIn, tab } from './member';
import { closeBrowser, holdAnswer, onPhone, type Phone } from './phone';

afterAll(closeBrowser);

const asTendai = (journey: (phone: Phone) => Promise<void>) =>
  onPhone('harare', async (phone) => {
    await signIn(phone.page, 'tendai@livoza.example');
    await journey(phone);
  });

const personNamed = (world: World, name: string) => {
  const person = world.members.find(({ profile }) => profile.name === name);
  if (!person) throw new Error(`Nobody is called ${name}.`);
  return person;
};

test('an introduction opens whole, and is answered there', () =>
  asTendai(async ({ page, standin }) => {
    const { world } = standin;
    const introductionOf = (name: string) =>
      world.introductions.find(({ person, to }) => to === 1 && person === personNamed(world, name).id);
    const open = async (name: string) => {
      await page.getByRole('button', { name }).first().click();
      await button(page, 'Block or report').waitFor();
    };
    await tab(page, 'Daily').click();
    await answerAlert(page, 'Built for intentional introductions', 'Got it');
    await page.getByLabel('Message to Ruvarashe').fill('  Mauya! Coffee in Avondale?  ');
    await open('Ruvarashe');
    await heading(page, 'About Ruvarashe').waitFor();
    await button(page, 'Like').click();
    await answerAlert(page, 'Ruvarashe will become a match only if they are interested.');
    expect(introductionOf('Ruvarashe')).toMatchObject({ status: 'reached_out', message: 'Mauya! Coffee in Avondale?' });
    await heading(page, 'Daily Matches').waitFor();

    await open('Rutendo');
    world.faults.push({ path: '/daily/introductions', times: 1, status: 409, body: { detail: 'One moment, please.' } });
    await button(page, 'Pass').click();
    await answerAlert(page, 'One moment, please.');
    await button(page, 'Pass').click();
    await heading(page, 'Daily Matches').waitFor();
    expect(introductionOf('Rutendo')?.status).toBe('closed');

    await open('Mufaro');
    await button(page, 'Block or report').click();
    await answerAlert(page, 'What would you like to do with Mufaro?', 'Block');
    await answerAlert(page, 'Mufaro has been blocked.');
    expect(world.blocks).toEqual([{ from: 1, to: personNamed(world, 'Mufaro').id }]);
    await heading(page, 'Daily Matches').waitFor();
    await page.getByText('Mufaro').first().waitFor({ state: 'detached' });
  }));

const cardOf = (world: World, name: string): ProfileCard => ({
  id: personNamed(world, name).id,
  name,
  age: 29,
  gender: '',
  location: null,
  distance: -1,
  intent: '',
  bio: '',
  interests: [],
  photos: [],
  photoAssets: [],
  prompts: [],
  verified: false,
  lastActive: null,
  sameCampus: false,
  song: null,
});

test('a profile without an introduction is liked and passed as in the deck', () =>
  asTendai(async ({ page, standin }) => {
    const { world } = standin;
    const open = (name: string) =>
      openScreen(page, 'FullProfile', { card: cardOf(world, name), dailyIntroductionId: 0.5 });
    const hasGone = () => button(page, 'Back').waitFor({ state: 'detached' });
    const swipesOf = (name: string) =>
      world.swipes
        .filter(({ from, to }) => from === 1 && to === personNamed(world, name).id)
        .map(({ action }) => action);

    await open('Danai');
    world.faults.push({ path: '/matching/swipe', times: 1, status: 429, body: { detail: 'Too Many Requests' } });
    await button(page, 'Like').last().click();
    await answerAlert(page, "You're swiping too quickly. Give it a moment and try again.");
    // A slow answer: what is pressed meanwhile is dropped.
    const letLikeGo = holdAnswer(world, { path: '/matching/swipe' });
    await button(page, 'Like').last().click();
    expect(await button(page, 'Pass').last().isDisabled()).toBe(true);
    letLikeGo();
    await button(page, 'Keep browsing').click();
    await hasGone();
    expect(swipesOf('Danai')).toEqual(['like']);

    // It has been swiped before: there is nothing left to say here.
    await open('Danai');
    await button(page, 'Pass').last().click();
    await hasGone();

    // The member doesn't wait for the answer, and stays where they went.
    await open('Blessing');
    const refuseLateLike = holdAnswer(world, { path: '/matching/swipe', status: 500 });
    await button(page, 'Like').last().click();
    await button(page, 'Back').click();
    await hasGone();
    refuseLateLike();
    await answerAlert(page, 'Your like to Blessing');

    await open('Blessing');
    const letLateLikeGo = holdAnswer(world, { path: '/matching/swipe' });
    await button(page, 'Like').last().click();
    await button(page, 'Back').click();
    await hasGone();
    await openScreen(page, 'Terms', {});
    letLateLikeGo();
    await button(page, 'Keep browsing').click();
    await button(page, 'Back').click();
    await hasGone();

    await open('Zanele');
    await button(page, 'Like').last().click();
    await button(page, 'Send a message').click();
    await field(page, 'Message').waitFor();
  }));
