import type { Locator, Page } from 'playwright-core';
import type { Member } from '../standin/members';
import { asStored } from '../standin/storedTexts';
import { answerAlert, field } from './forms';
import { button, signIn, tab } from './member';
import { closeBrowser, loseNetwork, onPhone, type Phone, regainNetwork, until } from './phone';
import { pickPhotos } from './wizard';

afterAll(closeBrowser);

const TENDAI = 'tendai@livoza.example';

const row = (page: Page, name: string) => page.getByRole('button', { name: new RegExp(`^${name}\\.`) });
const radio = (page: Page, name: string) => page.getByRole('radio', { name, exact: true });
const back = (page: Page) => button(page, 'Back').click();

async function openEditor(page: Page): Promise<void> {
  await tab(page, 'Profile').click();
  await button(page, 'Edit Profile').click();
}

interface Editing extends Phone {
  /** As the service has them. */
  tendai: Member;
}

const inEditor = (journey: (phone: Editing) => Promise<void>) =>
  onPhone('harare', async (phone) => {
    const tendai = phone.standin.world.members.find(({ email }) => email === TENDAI);
    if (!tendai) throw new Error('Nobody is at home.');
    await signIn(phone.page, TENDAI);
    await openEditor(phone.page);
    await journey({ ...phone, tendai });
  });

async function choose(page: Page, section: string, answer: string): Promise<void> {
  await row(page, section).click();
  await radio(page, answer).click();
  await back(page);
}

test('everything that a member changes is what the service has, and what their other phone shows', () =>
  inEditor(async ({ page, tendai, another }) => {
    await choose(page, 'Looking for', 'Friendship');
    await row(page, 'Religion').click();
    await radio(page, 'Catholic').click();
    await page.getByRole('switch', { name: 'Visible on profile' }).click();
    await page.getByRole('switch', { name: 'Hidden on profile' }).waitFor();
    await back(page);
    await page.getByText('Catholic · Hidden').waitFor();

    await row(page, 'Prompts').click();
    await button(page, 'Edit: A perfect Sunday looks like…').click();
    await field(page, 'Your answer').fill('Sadza, then nothing.');
    await button(page, 'Save prompt').click();
    await page
      .getByRole('button', { name: /^Remove prompt/ })
      .last()
      .dblclick();
    await back(page);

    await row(page, 'Interests').click();
    await page.getByRole('checkbox', { name: 'Hiking' }).click();
    await page.getByRole('checkbox', { name: 'Jazz' }).click();
    await back(page);

    await row(page, 'School / institution').click();
    await button(page, 'Clear institution').click();
    await back(page);

    await row(page, 'Height').click();
    await field(page, 'Height in centimetres').fill('');
    await field(page, 'Height in centimetres').pressSequentially('1a83');
    await button(page, 'Save height').click();
    await row(page, 'Gender').click();
    await radio(page, 'Non-binary').click();
    await answerAlert(page, 'Update gender?', 'Update');
    await answerAlert(page, 'Gender updated');

    await row(page, 'Name').click();
    await field(page, 'First name').fill('Tendai-Moyo');
    await button(page, 'Save first name').click();
    await page.getByText(/^You can change your first name again on/).waitFor();
    // Left at once: the last letters go all the same.
    await field(page, 'Bio').fill('Tea & trains');
    await back(page);
    await back(page);

    await until('the service has it all', () => tendai.profile.bio === asStored('Tea & trains'));
    expect(tendai.profile).toMatchObject({
      ...{ name: 'Tendai-Moyo', gender: 'Non-binary', height_cm: 183, intent: 'Friendship', religion: 'Catholic' },
      ...{ university: null, hidden: ['show_religion'] },
      interests: expect.arrayContaining(['Jazz']),
      prompts: [{ question: 'A perfect Sunday looks like…', answer: 'Sadza, then nothing.' }, expect.anything()],
    });
    await page.getByRole('heading', { name: /^Tendai-Moyo, / }).waitFor();

    const { page: other } = await another();
    await signIn(other, TENDAI);
    await openEditor(other);
    for (const text of ['Tendai-Moyo', 'Tea & trains', 'Non-binary', "6'0", 'Friendship', 'Catholic · Hidden', '2/3']) {
      await other.getByText(text, { exact: true }).filter({ visible: true }).first().waitFor();
    }

    // The one phone doesn't know yet what the other has just changed.
    await openEditor(page);
    await choose(other, 'Drinking', 'Never');
    await until('the service has heard of the one', () => tendai.profile.drinking === 'Never');
    await choose(page, 'Religion', 'Buddhist');
    await until('the service has heard of the other', () => tendai.profile.religion === 'Buddhist');
    expect(tendai.profile.drinking).toBe('Never');
    await page.getByText('Never', { exact: true }).filter({ visible: true }).first().waitFor();
  }));

test('photos are added, replaced, put first and removed; a replacement that is turned down leaves the old one', () =>
  inEditor(async ({ page, tendai, standin, another }) => {
    const pictures = () => tendai.photos.filter(({ replaces }) => replaces === null).map(({ picture }) => picture);
    const tiles = page.getByRole('button', { name: /^(Main photo|Photo \d) options$/ });
    const broughtBack: string[] = [];
    page.on('request', (request) => {
      if (request.url().includes('/media/sent-')) broughtBack.push(request.url());
    });
    await row(page, 'Photos').click();
    await pickPhotos(page, 'Add photos', ['farai-1', 'simba-1']);
    await until('both are there', () => pictures().length === 6);
    const [main, second, third, fourth, farai, simba] = pictures();
    expect(await tiles.count()).toBe(6);
    expect(await button(page, 'Add photos').count()).toBe(0);

    await button(page, 'Photo 3 options').click();
    await button(page, 'Make main photo').click();
    await until('it is the main one', () => pictures()[0] === third);

    await button(page, 'Photo 2 options').click();
    await button(page, 'Remove photo').click();
    await until('it is gone', () => !pictures().includes(main ?? ''));
    expect(pictures()).toEqual([third, second, fourth, farai, simba]);

    standin.world.checks.photo = 'not_used';
    await button(page, 'Main photo options').click();
    await pickPhotos(page, 'Replace photo', ['ngoni-1']);
    await answerAlert(page, "We couldn't use that photo");
    await page.getByText('New photo not used').waitFor();
    expect(pictures()[0]).toBe(third);

    standin.world.checks.photo = 'approved';
    await button(page, 'Photo 2 options').click();
    await pickPhotos(page, 'Replace photo', ['ngoni-1']);
    await until('the new one stands in its place', () => pictures().length === 5 && pictures()[1] !== second);

    await page.getByText(/^(Uploading|Checking) new photo$/).waitFor({ state: 'detached' });

    // Held for a moment, a photo follows the finger to its new place.
    const middleOf = async (name: string) => {
      const box = await button(page, name).boundingBox();
      return [(box?.x ?? 0) + (box?.width ?? 0) / 2, (box?.y ?? 0) + (box?.height ?? 0) / 2] as const;
    };
    const [from, to] = [await middleOf('Photo 5 options'), await middleOf('Main photo options')];
    await page.mouse.move(...from);
    await page.mouse.down();
    await page.waitForTimeout(600);
    await page.mouse.move(...to, { steps: 12 });
    await page.mouse.up();
    await until('it is the first at the service', () => pictures()[0] === simba);
    expect(await page.getByRole('dialog').count()).toBe(0);

    // Put first on another phone, it is first on this one, and stays so after the next save.
    const { page: other } = await another();
    await signIn(other, TENDAI);
    await openEditor(other);
    await row(other, 'Photos').click();
    await button(other, 'Photo 5 options').click();
    await button(other, 'Make main photo').click();
    await until('it is the main one', () => pictures()[0] === farai);
    const order = pictures();
    await back(page);
    await back(page);
    await openEditor(page);
    await row(page, 'Photos').click();
    await page.waitForTimeout(1000);
    await back(page);
    await choose(page, 'Looking for', 'Friendship');
    await until('the save has arrived', () => tendai.profile.intent === 'Friendship');
    expect(pictures()).toEqual(order);
    expect(broughtBack).toEqual([]);
  }));

test('the last photo can’t be removed, only replaced; the way to a pause is open', () =>
  inEditor(async ({ page, tendai, emit }) => {
    tendai.photos.length = 1;
    await back(page);
    await openEditor(page);
    await row(page, 'Photos').click();
    await button(page, 'Photo 2 options').waitFor({ state: 'detached' });
    await button(page, 'Main photo options').click();
    await page.getByText(/^Your profile needs at least one photo/).waitFor();
    expect(await button(page, 'Remove photo').count()).toBe(0);
    await button(page, 'Pause profile').click();
    await page.getByRole('heading', { name: 'Privacy & Security' }).waitFor();
    // The phone's back button is for the screen in front, not for the page of the editor below it.
    await emit('hardwareBack', undefined);
    await button(page, 'Main photo options').waitFor();
  }));

test('a slow save, a newer one, a height and a photo meet, and nothing goes back', () =>
  inEditor(async ({ page, tendai, standin }) => {
    standin.world.faults.push({ method: 'PUT', path: '/uploads', times: 1, delayMs: 6_000 });
    await row(page, 'Photos').click();
    await pickPhotos(page, 'Add photos', ['farai-1']);
    await back(page);
    standin.world.faults.push({ method: 'PUT', path: '/profiles/me', times: 1, delayMs: 8_000 });
    await choose(page, 'Religion', 'Catholic');
    await page.waitForTimeout(1_700);
    await choose(page, 'Religion', 'Buddhist');
    await row(page, 'Height').click();
    await field(page, 'Height in centimetres').fill('190');
    await button(page, 'Save height').click();
    // Left while the photo is on its way, and the height waits for its turn.
    await back(page);
    await back(page);
    await until('the photo has arrived', () => tendai.photos.length === 5);
    await until('the height has arrived', () => tendai.profile.height_cm === 190);
    await until('the newest answer is the last', () => tendai.profile.religion === 'Buddhist');
    await openEditor(page);
    await page.getByText('5/6 ready').waitFor();
    await page.getByText('Buddhist').waitFor();
    await page.getByText("6'3").waitFor();
  }));

test('a missing height is added without a change of the birthday', () =>
  onPhone('harare', async ({ page, standin }) => {
    const tendai = standin.world.members.find(({ email }) => email === TENDAI);
    if (!tendai) throw new Error('Nobody is at home.');
    tendai.profile.height_cm = null;
    await signIn(page, TENDAI);
    // The app asks for it by itself; this member would rather do it in the editor.
    await button(page, 'Not now').last().click();
    await openEditor(page);
    await row(page, 'Height').click();
    await field(page, 'Height in centimetres').fill('176');
    await button(page, 'Save required details').click();
    await until('the service has it', () => tendai.profile.height_cm === 176);
    expect(tendai.profile.dobChanged).toBeFalsy();
  }));

test('what the service refuses goes back with its reason, and only that', () =>
  inEditor(async ({ page, tendai }) => {
    const before = tendai.profile.bio;
    await choose(page, 'Religion', 'Catholic');
    await row(page, 'Name').click();
    await field(page, 'Bio').fill('Find me @tendai_builds');
    await answerAlert(page, "Social media handles, links and email addresses aren't allowed on profiles.");
    expect(await field(page, 'Bio').inputValue()).toBe('Find me @tendai_builds');
    await page.getByText(/^Social media handles/).waitFor();
    await field(page, 'Bio').fill('Call 0771 234 567');
    await page.getByText(/^Phone numbers aren't allowed/).waitFor();
    await back(page);
    await page.getByText(/^Not saved yet: Phone numbers/).waitFor();
    await back(page);
    await answerAlert(page, 'Changes not saved');
    expect(tendai.profile).toMatchObject({ religion: 'Catholic', bio: before });
    await openEditor(page);
    await page.getByText(before.slice(0, 20)).waitFor();
  }));

test('edits made without a network outlive the app, and go out when there is one', () =>
  inEditor(async ({ page, tendai, restart, emit }) => {
    await loseNetwork(page);
    const notice = page.getByText('No internet connection');
    await notice.waitFor();
    const topOf = async (place: Locator) => (await place.boundingBox())?.y ?? Number.NaN;
    await until(
      'the bar lies below the notice',
      async () => (await topOf(button(page, 'Back'))) > (await topOf(notice)) + 20,
    );
    await back(page);
    const photo = button(page, 'Edit your photo and profile');
    await until('the photo lies below it too', async () => (await topOf(photo)) > (await topOf(notice)) + 20);
    await openEditor(page);
    await choose(page, 'Religion', 'Catholic');
    await page.getByText(/^Your latest changes are kept on this phone/).waitFor({ timeout: 40_000 });
    await restart();
    await openEditor(page);
    await button(page, 'Religion. Catholic').waitFor();
    expect(tendai.profile.religion).toBe('Christian');
    await regainNetwork(page);
    // A page that was loaded without a network isn't told when there is one.
    await emit('appState', 'background');
    await emit('appState', 'active');
    await until('the service has heard of it', () => tendai.profile.religion === 'Catholic');
  }));

test('the last words are kept when the app ends behind another one, also after it was back for a moment only', () =>
  inEditor(async ({ page, tendai, emit, restart }) => {
    await row(page, 'Name').click();
    await emit('appState', 'background');
    await emit('appState', 'active');
    await field(page, 'Bio').fill('Tea & trains');
    await emit('appState', 'background');
    await page.waitForTimeout(600);
    await restart();
    await openEditor(page);
    await page.getByText('Tea & trains').waitFor();
    await until('the service has heard of it', () => tendai.profile.bio === asStored('Tea & trains'));
  }));

test('a half-written prompt outlives the app, and goes when the member gives it up', () =>
  inEditor(async ({ page, tendai, restart }) => {
    const answerField = field(page, 'Your answer');
    const openPrompts = async () => {
      await openEditor(page);
      await row(page, 'Prompts').click();
    };
    await row(page, 'Prompts').click();
    await button(page, 'Edit: A perfect Sunday looks like…').click();
    await answerField.fill('Sadza, then');
    await restart();
    await openPrompts();
    expect(await answerField.inputValue()).toBe('Sadza, then');
    await answerField.fill('Sadza, then nothing.');
    await button(page, 'Save prompt').click();
    await until('it stands in its place', () => tendai.profile.prompts[0]?.answer === 'Sadza, then nothing.');

    await button(page, 'Edit: A perfect Sunday looks like…').click();
    await answerField.fill('Sadza?');
    await back(page);
    await restart();
    await openPrompts();
    await page.getByText('Sadza, then nothing.').waitFor();
  }));
