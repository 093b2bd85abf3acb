import { matchBetween } from '../standin/relations';
import { TestPhone } from '../standin/testPhone';
import { readPhone } from './lab';
import { button, logOut, openScreen, signIn, tab } from './member';
import { closeBrowser, onPhone } from './phone';

afterAll(closeBrowser);

const LATE_MS = 10_000;

const SERVICE_PATHS = ['/app/', '/auth/', '/profiles/', '/matching/', '/daily/', '/messages/'];

test('the next member finds nothing of the one before, whose calls are still being answered', () =>
  onPhone('harare', async ({ page, standin }) => {
    const marks = ['tendai@livoza.example', 'Tendai', 'tendai-1', 'the blue door'];

    await signIn(page, 'tendai@livoza.example');
    await tab(page, 'Matches, 5').waitFor();
    const rudo = await new TestPhone(standin).signIn('rudo@livoza.example');
    await rudo.ask('POST', `/messages/${matchBetween(standin.world, 1, 2)?.id}`, { body: 'I am at the blue door' });
    await tab(page, 'Matches, 6').waitFor();
    const before = await readPhone(page, standin.origin);
    expect(marks.filter((mark) => before.includes(mark))).toEqual(marks);

    const { faults } = standin.world;
    faults.push(...SERVICE_PATHS.map((path) => ({ path, times: Number.POSITIVE_INFINITY, delayMs: LATE_MS })));
    await page.goto(`${standin.origin}/phone`);
    await logOut(page);
    const lastAnswer = page.waitForTimeout(LATE_MS);
    await button(page, 'Sign in').waitFor({ timeout: LATE_MS / 4 });
    faults.length = 0;
    await signIn(page, 'farai_m');
    await lastAnswer;
    const names = await page.getByRole('tab').evaluateAll((tabs) => tabs.map((one) => one.getAttribute('aria-label')));
    expect(names).toEqual(['Daily', 'For You', 'Meets', 'Likes', 'Matches', 'Profile']);
    const after = await readPhone(page, standin.origin);
    expect(after).toContain('Farai');
    expect(marks.filter((mark) => after.includes(mark))).toEqual([]);
  }));

test('an app closed in the middle of a sign-out finishes it, and the service hears of it when it can', () =>
  onPhone('harare', async ({ page, standin, restart }) => {
    await signIn(page, 'tendai@livoza.example');
    await tab(page, 'Matches, 5').waitFor();
    await page.route('**/auth/logout', (route) => route.abort('internetdisconnected'));
    // From the first note of the sign-out on, nothing reaches the disk any more.
    await page.evaluate(() => {
      const { setItem } = Storage.prototype;
      Storage.prototype.setItem = function (key, value) {
        setItem.call(this, key, value);
        if (!key.includes('leaving')) return;
        Storage.prototype.setItem = () => {};
        Storage.prototype.removeItem = () => {};
      };
    });
    await logOut(page);
    await button(page, 'Sign in').waitFor();
    await restart();
    await button(page, 'Sign in').waitFor();

    await page.unroute('**/auth/logout');
    const told = page.waitForResponse('**/auth/logout');
    await signIn(page, 'farai_m');
    expect((await told).status()).toBe(200);
    await page.waitForFunction(() => !Object.keys(localStorage).some((key) => key.includes('server_logout')));
    const kept = await readPhone(page, standin.origin);
    expect(kept).toContain('Farai');
    expect(kept).not.toContain('Tendai');
    expect(kept).not.toContain('tendai@livoza.example');
  }));

test('a session that ends over the terms, which both stacks have, leads to the sign-in', () =>
  onPhone('harare', async ({ page, standin: { world }, emit }) => {
    await signIn(page, 'tendai@livoza.example');
    await openScreen(page, 'Terms', {});
    await tab(page, 'Profile').waitFor({ state: 'hidden' });
    world.tokens.revokeAll(1);
    await emit('appState', 'background');
    await emit('appState', 'active');
    await signIn(page, 'tendai@livoza.example');
  }));
