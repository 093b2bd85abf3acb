import { startPhoneWith } from '../device/scriptedDatabase.web';
import { pauseAccount } from '../services/api/privacyApi';
import { holdService, makeSession, playService, reply } from '../services/requests/scriptedService';
import { clearSession, saveSession } from '../services/session/sessionStore';
import { getSwipedUserIds, markSwiped } from './feedStore';
import { withNewDeck } from './withNewDeck';

const privacy = { paused_until: '2031-01-01T00:00:00Z', show_last_active: true, show_location: true };

beforeAll(() => startPhoneWith());

beforeEach(async () => {
  await clearSession();
  await saveSession(makeSession('rudo'));
  markSwiped(7);
});

afterEach(() => jest.restoreAllMocks());

test('the deck starts anew once the change is taken, not when it is refused', async () => {
  playService(() => reply(429));
  await expect(withNewDeck(pauseAccount('1w'))).rejects.toThrow('Pause failed');
  expect(getSwipedUserIds()).toContain(7);

  playService(() => reply(200, privacy));
  await expect(withNewDeck(pauseAccount('1w'))).resolves.toEqual(privacy);
  expect(getSwipedUserIds()).toEqual([]);
});

test("a change that is confirmed after a sign-out leaves the next member's deck alone", async () => {
  const { next } = holdService();
  const late = withNewDeck(pauseAccount('1w'));
  const asked = await next('POST /privacy/pause');
  await clearSession();
  await saveSession(makeSession('tariro'));
  markSwiped(8);
  await asked.answer(200, privacy);
  await late;
  expect(getSwipedUserIds()).toContain(8);
});
