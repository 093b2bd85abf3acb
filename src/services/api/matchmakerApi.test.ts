import { startPhoneWith } from '../../device/scriptedDatabase.web';
import { holdService, makeSession } from '../requests/scriptedService';
import { saveSession } from '../session/sessionStore';
import { matchmakerStore, setMatchmakerEnabled } from './matchmakerApi';

test('a choice whose answer got lost shows as the service has it', async () => {
  await startPhoneWith();
  await saveSession(makeSession('rudo'));
  const service = holdService();
  const choice = setMatchmakerEnabled(true).catch((error: Error) => error);
  await (await service.next('PUT /matchmaker/answer')).answer(503);
  expect(await choice).toBeInstanceOf(Error);
  await (await service.next('GET /matchmaker/state')).answer(200, { available: true, enabled: true });
  expect(matchmakerStore.getState().matchmaker?.enabled).toBe(true);
});
