import { startPhoneWith } from '../../device/scriptedDatabase.web';
import { type HeldService, holdService, makeSession } from '../requests/scriptedService';
import { saveSession } from '../session/sessionStore';
import { getMatchmakerState, keepMatchmakerAnswer, matchmakerStore, setMatchmakerEnabled } from './matchmakerApi';

const ANSWER = 'PUT /matchmaker/answer';
const STATE = 'GET /matchmaker/state';

let service: HeldService;

beforeEach(async () => {
  localStorage.clear();
  await startPhoneWith();
  await saveSession(makeSession('rudo'));
  service = holdService();
});

test.each([
  { name: 'was taken is no failure: another try would undo it', enabled: true, outcome: 'done' },
  { name: 'was not taken failed', enabled: false, outcome: expect.any(Error) },
  { name: 'the service still asks for failed', chosen: false, enabled: false, ask: true, outcome: expect.any(Error) },
])('a choice whose answer got lost and that $name', async ({ chosen = true, enabled, ask = false, outcome }) => {
  const choice = setMatchmakerEnabled(chosen).then(
    () => 'done',
    (error: Error) => error,
  );
  await (await service.next(ANSWER)).answer(503);
  await (await service.next(STATE)).answer(200, { available: true, enabled, ask });
  expect(await choice).toEqual(outcome);
  expect(matchmakerStore.getState().matchmaker?.enabled).toBe(enabled);
});

test('an answer that waits is told before the service says whether to ask, and while it can’t be, nobody is asked', async () => {
  const kept = keepMatchmakerAnswer(true).catch((error: Error) => error);
  await (await service.next(ANSWER)).answer(503);
  expect(await kept).toBeInstanceOf(Error);

  const asked = getMatchmakerState().catch((error: Error) => error);
  await (await service.next(ANSWER)).answer(503);
  expect(await asked).toBeInstanceOf(Error);

  const askedAgain = getMatchmakerState();
  await (await service.next(ANSWER)).answer(200, { enabled: true });
  await (await service.next(STATE)).answer(200, { enabled: true, ask: false });
  expect(await askedAgain).toMatchObject({ ask: false });
  void getMatchmakerState();
  await service.next(STATE);
});
