/*
 * Walks one phone through the onboarding pages in a single long test and saves twenty numbered
 * screenshots of the places where space or input is awkward. All steps share one page, so each
 * depends on the page, the field contents and the viewport that the steps before it left behind.
 * The walk usually goes back to BIG to move on, and shrinks for the pictures. No picture is
 * compared with anything here: the test fails only when a step throws, for example when an
 * expected heading never comes.
 */
import type { Page } from 'playwright-core';
import { field, heading } from './forms';
import { button, submitLogin } from './member';
import { closeBrowser, loseNetwork, onPhone } from './phone';
import { answerPages, goOn } from './wizard';

// One test holds the whole walk, so it gets 400 seconds; Jest's usual five would end it within the
// first pages.
jest.setTimeout(400_000);
afterAll(closeBrowser);
const BIG = { width: 390, height: 844 };
const SMALL = { width: 320, height: 568 };
/**
 * As wide as SMALL but 238 pixels lower (568 - 330), roughly the room that a keyboard leaves on a
 * small phone.
 */
const TYPING = { width: 320, height: 330 };
/**
 * The size stays as set after the picture, so a caller that needs BIG again must set it itself.
 * The 350 ms let the layout settle after the resize. The name becomes the file name, so a name
 * used twice would overwrite the earlier picture.
 */
const shoot = async (page: Page, name: string, size: typeof BIG) => {
  await page.setViewportSize(size);
  await page.waitForTimeout(350);
  await page.screenshot({ path: `/tmp/edge/${name}.png` });
};
test('edge', () =>
  onPhone('gates', async ({ page, steer, restart, standin }) => {
    // Steered before the restart, so that the app starts with both permissions neither granted nor
    // refused and still open to a question.
    await steer({
      permissions: {
        location: { status: 'undetermined', canAskAgain: true },
        push: { status: 'undetermined', canAskAgain: true },
      },
    });
    await restart();
    await submitLogin(page, 'newcomer@livoza.example');
    await heading(page, "What's your first name?").waitFor();
    await page.waitForTimeout(500);
    await page.setViewportSize(TYPING);
    await field(page, 'First name').fill('Maximilianetta Nyamhunga-Chiko');
    await field(page, 'Phone number (optional)').click();
    await field(page, 'Phone number (optional)').fill('0771 234');
    await shoot(page, '01-phone', TYPING);
    // A fill replaces the whole value, so the long name is gone and only digits stand in the name
    // field for the next picture.
    await field(page, 'First name').fill('0771 234 567');
    await shoot(page, '02-name-error', TYPING);
    await page.setViewportSize(BIG);
    // Starts from the heading that is still on the screen: nothing has left the first page since
    // the wrong name was filled in.
    await answerPages(page, "What's your first name?", 'Where are you based?');
    await page.waitForTimeout(500);
    await shoot(page, '03-location', SMALL);
    await page.setViewportSize(BIG);
    await page.waitForTimeout(500);
    await goOn(page, 'Skip for now');
    await answerPages(page, "What's your relationship style?", 'Share a short bio');
    await page.setViewportSize(TYPING);
    await page.waitForTimeout(500);
    await field(page, 'Your bio').click();
    // The number stands in the middle of ordinary sentences, so the error has to come from a
    // search through the text, not from a check of the whole value.
    await field(page, 'Your bio').fill(
      'Teacher by day, choir alto by night, and slow cook on weekends. I read more than I sleep and my phone is 0771 234 567 so do call me whenever you like, I will surely pick up, or not.',
    );
    await shoot(page, '04-bio-error', TYPING);
    // The same opening without the number, then a blank line and four short ones, to make the text
    // taller than the room at TYPING. The next two pictures show the same value at both sizes.
    await field(page, 'Your bio').fill(
      'Teacher by day, choir alto by night, and slow cook on weekends. I read more than I sleep.\n\nMore lines\nand more\nand more\nand the last one',
    );
    await shoot(page, '05-bio-long', TYPING);
    await shoot(page, '06-bio-long', BIG);
    await answerPages(page, 'Share a short bio', 'Add your school or institution');
    await page.waitForTimeout(500);
    await page.getByRole('button', { name: 'Enter manually' }).click();
    await field(page, 'School / institution name').click();
    await shoot(page, '07-school', TYPING);
    await field(page, 'School / institution name').fill(
      'The Very Long Named Polytechnic and Teachers’ College of Bulawayo and Matabeleland',
    );
    await shoot(page, '08-school', TYPING);
    await shoot(page, '09-school', SMALL);
    await button(page, 'Back to options').click();
    await page.waitForTimeout(500);
    await shoot(page, '10-school', SMALL);
    await page.getByRole('button', { name: 'Change from list' }).click();
    await shoot(page, '11-school', SMALL);
    await page.waitForTimeout(500);
    await button(page, 'Back to options').click();
    await page.setViewportSize(BIG);
    await goOn(page);
    await heading(page, 'Choose your prompts').waitFor();
    await page.waitForTimeout(500);
    await page.setViewportSize(TYPING);
    // The pattern matches part of the button's name, so the rest of the prompt's wording doesn't
    // matter.
    await page.getByRole('button', { name: /The one thing you should/ }).click();
    await page.waitForTimeout(500);
    // The number begins in words and ends in single spaced digits, so a search for a run of digits
    // would miss it.
    await field(page, 'Your answer').fill('Call me: zero seven 7 1 2 3 4 5 6 7');
    await shoot(page, '12-prompt-error', TYPING);
    await field(page, 'Your answer').fill(
      'That I always bring snacks, to the cinema, the church and every long bus ride to Mutare',
    );
    await button(page, 'Save prompt').click();
    await shoot(page, '13-prompts', SMALL);
    await page.setViewportSize(BIG);
    await goOn(page);
    await page.waitForTimeout(500);
    await shoot(page, '14-push', SMALL);
    await goOn(page, 'Maybe later');
    await goOn(page, 'Maybe later');
    await heading(page, 'Let Livoza find you matches?').waitFor();
    await page.waitForTimeout(500);
    // The network goes only once the question is on the screen. The press below then fails to
    // save, and the test waits for the message about it.
    await loseNetwork(page);
    await button(page, 'Yes, find me matches').click();
    await page.getByText("We couldn't save your choice").waitFor();
    await shoot(page, '15-matchmaker', SMALL);
    await shoot(page, '16-matchmaker', BIG);
    // The failed save doesn't hold the walk up: the page of times must open while the network is
    // still gone.
    await goOn(page);
    await page.waitForTimeout(500);
    await page.getByRole('checkbox', { name: 'Wednesday 6 PM' }).click();
    await page.getByRole('checkbox', { name: 'Saturday 10 AM' }).click();
    await shoot(page, '17-times', SMALL);
    await goOn(page);
    // Still without a network, so this attempt must end in an alert and leave the chosen times on
    // the screen for the picture.
    await page.getByRole('alert').waitFor();
    await shoot(page, '18-times-off', SMALL);
    // Takes away every request handler of the page, and the next line ends the browser's own
    // offline mode. The goOn after them tries the same page again, and this time it has to reach
    // the review.
    await page.unrouteAll();
    await page.context().setOffline(false);
    await goOn(page);
    await heading(page, 'Review and launch').waitFor();
    await page.waitForTimeout(500);
    await shoot(page, '19-review', SMALL);
    // A wheel event goes to whatever is under the pointer, so the pointer first moves inside the
    // 320 by 568 page; elsewhere the wheel might not scroll the review.
    await page.mouse.move(150, 300);
    await page.mouse.wheel(0, 2000);
    await shoot(page, '20-review', SMALL);
    void standin;
  }));
