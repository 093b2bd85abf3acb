import { holdService, makeSession } from '../../services/requests/scriptedService';
import { saveSession } from '../../services/session/sessionStore';
import { bumpMeetDataGeneration } from '../meetGenerations';
import { enterMeetTicket, openMeetTicket } from './meetTicket';

test('a ticket seen once opens without a network until the place at its own event changes', async () => {
  await saveSession(makeSession('rudo'));
  const service = holdService();
  const leave = enterMeetTicket(openMeetTicket('rudo', 7));
  await (await service.next('GET /events/7/ticket')).answer(200, { qr_payload: 'signed', registration_id: 1 });
  leave();
  const isHeld = () => openMeetTicket('rudo', 7).state.getState().ticket?.qr_payload === 'signed';
  bumpMeetDataGeneration('rudo', 8);
  expect(isHeld()).toBe(true);
  bumpMeetDataGeneration('rudo', 7);
  expect(isHeld()).toBe(false);
});
