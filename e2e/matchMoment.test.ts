/*
 * Checks when the celebration of a new match appears: over another tab, not after a sign-out, and
 * not while the phone is locked. Each journey runs through afterLike, which signs Tendai in, likes
 * the first card and holds back the answer to that swipe. The service then has the match while the
 * app has not heard of it, and the journey chooses the moment by calling tell.
 */
import { button, logOut, signIn, tab } from './member';
import { closeBrowser, onPhone, type Phone, until } from './phone';

afterAll(closeBrowser);

/** Tendai likes the first card. Everybody likes her already, but the phone hears of a match only once it is told. */
const afterLike = (journey: (phone: Phone, tell: () => void) => Promise<void>) =>
  onPhone('harare', async (phone) => {
    const { page, standin } = phone;
    const { members, matches, swipes } = standin.world;
    const tendai = members.find(({ email }) => email === 'tendai@livoza.example');
    if (!tendai) throw new Error('Tendai has moved.');
    // Every member gets a like for Tendai, so whichever card lies on top, her one like completes a
    // match.
    for (const { id } of members) {
      swipes.push({
        id: standin.world.nextId(),
        from: id,
        to: tendai.id,
        action: 'like',
        at: new Date().toISOString(),
      });
    }
    let tell = () => {};
    const isTold = new Promise<void>((resolve) => {
      tell = resolve;
    });
    await page.route('**/matching/swipe', async (route) => {
      // The swipe reaches the service at once and only its answer waits. A promise stays resolved,
      // so swipes after the first tell are answered without delay.
      const response = await route.fetch();
      await isTold;
      await route.fulfill({ response });
    });
    await signIn(page, 'tendai@livoza.example');
    const known = matches.length;
    await button(page, 'Dismiss how For You works').click();
    await button(page, 'Like').click();
    await until('they are a match', () => matches.length > known);
    await journey(phone, tell);
  });

const moment = ({ page }: Phone) => page.getByText("IT'S A MATCH");

test('a match is celebrated over whatever screen is open, once, and leads to the chat', () =>
  afterLike(async (phone, tell) => {
    const { page } = phone;
    await tab(page, 'Profile').click();
    tell();
    await moment(phone).waitFor();
    const dialog = page.getByRole('dialog', { name: /like each other/ });
    await dialog.getByText(/^You and .* like each other\.$/).waitFor();
    await button(page, 'Send a message').click();
    await moment(phone).waitFor({ state: 'detached' });
    await tab(page, 'Profile').waitFor({ state: 'detached' });
  }));

test('a match that is told after the sign-out is celebrated before nobody, nor before the next member', () =>
  afterLike(async (phone, tell) => {
    const { page } = phone;
    // Listening starts before tell, or the answer could pass unnoticed.
    const told = page.waitForResponse('**/matching/swipe');
    await logOut(page);
    await signIn(page, 'farai_m');
    tell();
    await told;
    // Nothing signals that a celebration stays away, so it gets a second to show up before the
    // count.
    await page.waitForTimeout(1000);
    expect(await moment(phone).count()).toBe(0);
  }));

test('a match that is told while the member is away waits under the lock', () =>
  afterLike(async (phone, tell) => {
    const { page, emit, restart } = phone;
    tell();
    // The tabs lie below it.
    await button(page, 'Keep browsing').dblclick();
    await moment(phone).waitFor({ state: 'detached' });
    // The second click of the double click must not fall through to a tab, so For You has to be
    // selected still.
    await page.getByRole('tab', { name: 'For You', selected: true }).waitFor();
    await page.evaluate(() => localStorage.setItem('livoza_biometric_lock_enabled', '1'));
    await page.clock.install();
    await restart();
    await tab(page, 'For You').click();
    const unlocks = (can: boolean) => page.evaluate(`phone.steering.biometrics.unlocks = ${can}`);
    await unlocks(false);
    const asked = page.waitForRequest('**/matching/swipe');
    const told = page.waitForResponse('**/matching/swipe');
    await button(page, 'Like').click();
    // The request has to leave before the app goes to the background, so that its answer arrives
    // while the member is away.
    await asked;
    await emit('appState', 'background');
    await told;
    await page.clock.fastForward('05:01');
    await emit('appState', 'active');
    await page.getByText('Livoza is locked').waitFor();
    // The match has been told by now, yet it may show only after the unlock.
    await moment(phone).waitFor({ state: 'detached' });
    await unlocks(true);
    await button(page, 'Unlock').click();
    await moment(phone).waitFor();
  }));
