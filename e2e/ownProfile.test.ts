import { answerAlert } from './forms';
import { button, signIn, tab } from './member';
import { closeBrowser, onPhone, until } from './phone';

afterAll(closeBrowser);

const TENDAI = 'tendai@livoza.example';

test('the Profile tab shows the member, what is missing, and what another phone has changed', () =>
  onPhone('harare', async ({ page, standin }) => {
    const [tendai] = standin.world.members;
    if (!tendai) throw new Error('Nobody is at home.');
    tendai.profile.religion = null;
    tendai.verification = 'none';
    await signIn(page, TENDAI);
    await tab(page, 'Profile').click();
    await page.getByText('Required: Add your religion').waitFor();
    await page.getByText('Harare', { exact: true }).filter({ visible: true }).waitFor();
    await button(page, 'Not verified').click();
    await button(page, 'Go back').or(button(page, 'Back')).first().click();

    Object.assign(tendai.profile, { religion: 'Christian', name: 'Tendayi' });
    tendai.verification = 'approved';
    await page.waitForTimeout(4_000);
    await tab(page, 'Likes').click();
    await tab(page, 'Profile').click();
    await page.getByRole('heading', { name: /^Tendayi, \d+$/ }).waitFor();
    await page.getByText('Profile completeness').waitFor({ state: 'detached' });
  }));

test('the preview shows the profile as others see it, and where something is still to be said', () =>
  onPhone('harare', async ({ page, standin }) => {
    const [tendai] = standin.world.members;
    if (!tendai) throw new Error('Nobody is at home.');
    tendai.profile.hidden = ['show_religion'];
    tendai.profile.prompts.length = 1;
    tendai.privacy.showLocation = false;
    await signIn(page, TENDAI);
    await tab(page, 'Profile').click();
    await button(page, 'Preview Profile').click();
    await page.getByText('This is how others see you').waitFor();
    await page.getByText('Your second prompt').waitFor();
    await page.getByLabel('Relationship type: Monogamy').filter({ visible: true }).waitFor();
    expect(await page.getByText('Christian').filter({ visible: true }).count()).toBe(0);
    expect(await page.getByText('Harare', { exact: true }).filter({ visible: true }).count()).toBe(0);

    tendai.photos.length = 0;
    await button(page, 'Back').click();
    await page.waitForTimeout(4_000);
    await tab(page, 'Likes').click();
    await tab(page, 'Profile').click();
    await until('the photo is gone', async () => (await page.getByRole('img').filter({ visible: true }).count()) === 0);
    await button(page, 'Preview Profile').click();
    await answerAlert(page, 'No photos uploaded', 'Edit Profile');
    await page.getByText('0/6 ready').waitFor();
  }));
