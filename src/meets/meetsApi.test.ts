import { holdService, makeSession } from '../services/requests/scriptedService';
import { saveSession } from '../services/session/sessionStore';
import {
  fetchMeetEvents,
  fetchMeetTicket,
  initiateMeetPayment,
  reconcileMeetPayment,
  recoverMeetPayment,
  verifyMeetPayment,
} from './meetsApi';

const request = {
  method: 'web',
  phone: '',
  recoveryToken: 'b0daa52ef4014185831fcbbc80b83859',
  expectedAmount: 5,
} as const;

test.each([
  ['/events/7/paynow/recover', () => recoverMeetPayment(7, 'rudo')],
  ['/events/7/paynow/initiate', () => initiateMeetPayment(7, request, 'rudo')],
  ['/subscriptions/paynow/reconcile', () => reconcileMeetPayment('MEET-1', null, 'rudo')],
  ['/events/paynow/verify', () => verifyMeetPayment('https://pay.gateway.test/poll/1', 'rudo')],
])('an answer without sense is none, and does not say that nothing was paid: %s', async (path, ask) => {
  await saveSession(makeSession('rudo'));
  const service = holdService();
  for (const nonsense of [null, [], '<html>']) {
    const failed = expect(ask()).rejects.toThrow(/^Could not/);
    await (await service.next(`POST ${path}`)).answer(200, nonsense);
    await failed;
  }
});

test.each([
  { name: 'what is no list of events is an empty one', reply: { message: 'None.' }, events: [] },
  {
    name: 'an event goes without what no screen can draw',
    reply: {
      events: [
        {
          id: 7,
          title: 'Jazz',
          description: {},
          cover_image_url: 5,
          ends_at: true,
          registration: 'x',
          host: { name: 'Rudo' },
          viewer_quote: { label: [] },
          group_chat: {},
        },
        { id: null, title: 'Salsa' },
      ],
    },
    events: [
      {
        id: 7,
        title: 'Jazz',
        city: '',
        starts_at: '',
        status: '',
        seats_remaining: 0,
        is_member_meetup: false,
        is_host: false,
        allowed_actions: [],
        description: null,
        cover_image_url: null,
        ends_at: null,
        registration: null,
        host: null,
        viewer_quote: { label: null },
        group_chat: null,
      },
    ],
  },
  {
    name: 'a price is read as a number, also where it comes as a text',
    reply: [{ id: 7, title: 'Jazz', viewer_quote: { price_cents: '1200' } }],
    events: [expect.objectContaining({ viewer_quote: { price_cents: 1200 } })],
  },
  { name: 'half an answer is none: it must not empty what is saved', reply: '[{"id": 7, "tit', events: null },
])('$name', async ({ reply, events }) => {
  await saveSession(makeSession('rudo'));
  const service = holdService();
  const asked = fetchMeetEvents('rudo').catch(() => null);
  await (await service.next('GET /events')).answer(200, reply);
  expect(await asked).toEqual(events);
});

test.each([3, 'R-3'])(
  'the registration number of a ticket is told as the service has it: %s',
  async (registration_id) => {
    await saveSession(makeSession('rudo'));
    const service = holdService();
    const asked = fetchMeetTicket(7, 'rudo');
    await (await service.next('GET /events/7/ticket')).answer(200, { qr_payload: 'signed', registration_id });
    expect(await asked).toMatchObject({ registration_id });
  },
);
