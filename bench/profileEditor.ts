/*
 * Walks through four sections of the profile editor and prints the number of components drawn for
 * one small act in each. The counting script must be in the page before the app starts, hence the
 * restart ahead of signing in. Going to a section and back stays outside the count.
 */
import { field } from '../e2e/forms';
import { button, signIn, tab } from '../e2e/member';
import { closeBrowser, onPhone } from '../e2e/phone';
import { drawnBy, WATCH_DRAWN } from './watchDrawn';

/**
 * `npx tsx bench/profileEditor.ts`: how many components a letter and a choice draw in the editor of the own profile.
 * Works on the last browser build.
 */
async function main(): Promise<void> {
  await onPhone('harare', async ({ page, restart }) => {
    await page.addInitScript(WATCH_DRAWN);
    await restart();
    await signIn(page, 'tendai@livoza.example');
    await tab(page, 'Profile').click();
    await button(page, 'Edit Profile').click();
    // The button's name begins with the section and a full stop; whatever follows, such as the
    // present answer, doesn't matter.
    const open = (section: string) => page.getByRole('button', { name: new RegExp(`^${section}\\.`) }).click();
    const tell = async (what: string, act: () => Promise<void>) =>
      console.log(`${what} draws ${await drawnBy(page, act)} components`);

    await open('Name');
    // Puts the cursor into the field beforehand, so that focusing it isn't counted with the
    // letter.
    await field(page, 'Bio').press('End');
    await tell('a letter of the bio', () => field(page, 'Bio').press('a'));
    await button(page, 'Back').click();
    await open('Religion');
    await tell('another religion, of a long list,', () => page.getByRole('radio', { name: 'Hindu' }).click());
    await button(page, 'Back').click();
    await open('Interests');
    await tell('one more interest, of a long list,', () => page.getByRole('checkbox', { name: 'Jazz' }).click());
    await button(page, 'Back').click();
    await open('Drinking');
    await tell('a hidden answer', () => page.getByRole('switch').click());
  });
  await closeBrowser();
}

void main();
