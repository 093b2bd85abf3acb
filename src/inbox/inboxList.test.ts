import { startPhoneWith } from '../device/scriptedDatabase.web';
import { emitMatchmakingEvent } from '../services/matchmakingBus';
import { type HeldService, holdService, makeSession } from '../services/requests/scriptedService';
import { clearSession, saveSession } from '../services/session/sessionStore';
import { refreshLoad } from '../services/sharedLoad';
import { followInboxList, openInboxList, visitInboxList } from './inboxList';

const THREADS = 'GET /communications/threads';

let service: HeldService;
beforeEach(async () => {
  await startPhoneWith();
  await saveSession(makeSession('rudo'));
  service = holdService();
});

test('a refresh during a load that fails is a new try', async () => {
  const inbox = openInboxList('rudo');
  visitInboxList(inbox);
  const first = await service.next(THREADS);
  const refresh = refreshLoad(inbox);
  await first.answer(400, { detail: 'Not now.' });
  await (await service.next(THREADS)).answer(200, [{ id: 4, subject: 'Help' }]);
  await refresh;
  expect(inbox.state.getState()).toMatchObject({ threads: [{ id: 4 }], problem: null, isRefreshing: false });
});

test('a thread that begins while the list is on its way is asked for after it', async () => {
  const inbox = openInboxList('rudo');
  const stop = followInboxList(inbox);
  visitInboxList(inbox);
  const first = await service.next(THREADS);
  for (let news = 0; news < 3; news += 1) emitMatchmakingEvent({ type: 'communications_changed' });
  await first.answer(200, []);
  await (await service.next(THREADS)).answer(200, [{ id: 4, subject: 'Help' }]);
  expect([inbox.state.getState().threads, await service.waiting()]).toEqual([[expect.objectContaining({ id: 4 })], []]);
  stop();
});

test('news of a member who has left meanwhile asks for nothing in the name of the next one', async () => {
  const inbox = openInboxList('rudo');
  const stop = followInboxList(inbox);
  visitInboxList(inbox);
  const first = await service.next(THREADS);
  emitMatchmakingEvent({ type: 'communications_changed' });
  stop();
  await clearSession();
  await saveSession(makeSession('tendai'));
  await first.answer(200, []);
  expect(await service.waiting()).toEqual([]);
});
