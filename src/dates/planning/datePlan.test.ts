/*
 * Plays the planning of a date against a service whose requests wait until a test takes and
 * answers them. Most tests are about a question whose answer was lost: the first attempt ends with
 * a 502 or stays open, and the next one must look through the dates before it may post again. What
 * was in doubt is kept in a draft outside the plan, so it also reaches a plan that is opened
 * later. The rest covers the choice of a city, the offer for a second date and the cities in
 * sight.
 */
import { showAlert } from '../../device/alert';
import { startPhoneWith } from '../../device/scriptedDatabase.web';
import { settle } from '../../device/scriptedSettle';
import { type DateSlotsState, type DateTimeOption, dateSlotsState } from '../../services/api/dateRecords';
import { type HeldService, holdService, makeSession } from '../../services/requests/scriptedService';
import { saveSession } from '../../services/session/sessionStore';
import { clearDates, saveDates } from '../datesStore';
import { chooseCity, type DatePlan, fetchPlanOffer, openDatePlan, sendDatePlan, shownCities } from './datePlan';

jest.mock('../../device/alert');

const OWNER = 'tendai';
/**
 * The label also serves as the instant. "Saturday" can't be parsed as a date, and a comparison
 * with NaN is false, so the doubt does not run out, whatever the day on which the tests run.
 */
const time = (label: string): DateTimeOption => ({
  at: label,
  label,
  day_label: label,
  time_label: label,
  entry_id: null,
});
/**
 * Has all that findPlanned looks for: asked by the member, to user 2, at a stage that is not over.
 */
const invitation = {
  id: 9,
  invited_by_me: true,
  them: { user_id: 2 },
  slot_label: 'Saturday',
  stage: 'waiting_for_them',
};

let service: HeldService;
/**
 * Takes the place of the callback that receives the id of the date. All tests share it, so its
 * calls are cleared before each one.
 */
const planned = jest.fn();

const dates = (...told: object[]) => ({ enabled: true, dates: told });

beforeEach(async () => {
  await startPhoneWith();
  await saveSession(makeSession(OWNER));
  // An empty list is still a list that the phone knows: no id counts as seen before, and any
  // fitting date is new.
  saveDates(OWNER, dateSlotsState(dates()) as DateSlotsState);
  service = holdService();
  jest.clearAllMocks();
});

/**
 * Has the time, city and place without which sendDatePlan returns at once. The step is still the
 * first one, which does not matter for sending.
 */
function ready(): DatePlan {
  const plan = openDatePlan({ mode: 'invite', userId: 2 }, OWNER, 'Harare');
  plan.state.setState({ time: time('Saturday'), place: { placeId: null, text: ' The tea garden ' } });
  return plan;
}

test('a question is found again on its own day, when the service calls the day by another name', async () => {
  // Its id 3 is noted with the first attempt, so the second one passes over it and finds 9, though
  // both go to the same person. The label plays no part in the search.
  const earlier = { ...invitation, id: 3, slot_label: 'Friday' };
  saveDates(OWNER, dateSlotsState(dates(earlier)) as DateSlotsState);
  const plan = ready();
  // Sending ends only after the answer given below; awaiting it here would never come to an end.
  void sendDatePlan(plan, planned);
  await (await service.next('POST /dates/invite')).answer(502);
  void sendDatePlan(plan, planned);
  await (await service.next('GET /dates')).answer(200, dates(earlier, { ...invitation, slot_label: 'Today' }));
  expect([planned.mock.calls, await service.waiting()]).toEqual([[[9]], []]);
});

// The first answer clears the doubt and adds date 9 to the known ones. When the second question is
// lost, 9 is therefore not taken for it, and the question is posted again and becomes 10.
test('what was asked before is not taken for a question that never arrived', async () => {
  void sendDatePlan(ready(), planned);
  await (await service.next('POST /dates/invite')).answer(200, invitation);
  const next = ready();
  void sendDatePlan(next, planned);
  await (await service.next('POST /dates/invite')).answer(502);
  void sendDatePlan(next, planned);
  await (await service.next('GET /dates')).answer(200, dates(invitation));
  await (await service.next('POST /dates/invite')).answer(200, { ...invitation, id: 10 });
  expect(planned.mock.calls).toEqual([[9], [10]]);
});

test('nor is what was asked on an earlier phone, where Meets was never opened', async () => {
  // Without saved dates, fetching the offer also has to load them.
  clearDates();
  const earlier = { ...invitation, id: 3 };
  // The offer itself stays unanswered. What counts is that date 3 is known before the question is
  // sent; otherwise it would pass for the lost one.
  void fetchPlanOffer({ mode: 'invite', userId: 2 }, OWNER);
  await (await service.next('GET /dates')).answer(200, dates(earlier));
  const plan = ready();
  void sendDatePlan(plan, planned);
  await (await service.next('POST /dates/invite')).answer(502);
  void sendDatePlan(plan, planned);
  await (await service.next('GET /dates')).answer(200, dates(earlier));
  await (await service.next('POST /dates/invite')).answer(200, invitation);
  expect(planned.mock.calls).toEqual([[9]]);
});

// Date 9 is new to this phone, but its stage "after" can't belong to a question whose time lies
// ahead, so the question is posted again.
test('a date that is over, and that this phone has never heard of, is not taken for the question either', async () => {
  const plan = ready();
  void sendDatePlan(plan, planned);
  await (await service.next('POST /dates/invite')).answer(502);
  void sendDatePlan(plan, planned);
  await (await service.next('GET /dates')).answer(200, { enabled: true, dates: [{ ...invitation, stage: 'after' }] });
  await (await service.next('POST /dates/invite')).answer(200, { ...invitation, id: 10 });
  expect(planned.mock.calls).toEqual([[10]]);
});

test('a question whose answer was lost is not asked twice, also when the member has chosen another time since', async () => {
  const plan = ready();
  void sendDatePlan(plan, planned);
  // Returns at once, as the first call is still sending; the check for waiting requests below
  // proves it.
  void sendDatePlan(plan, planned);
  const sent = await service.next('POST /dates/invite');
  expect(sent.body).toEqual({
    user_id: 2,
    slot_at: 'Saturday',
    city: 'Harare',
    place_id: null,
    place_text: 'The tea garden',
  });
  expect(await service.waiting()).toEqual([]);
  await sent.answer(502);
  expect([showAlert, planned].map((mock) => jest.mocked(mock).mock.calls.length)).toEqual([1, 0]);

  // The doubt still names Saturday. The service has that question, so Sunday is not sent, and the
  // member is told that the first choice counts.
  plan.state.setState({ time: time('Sunday') });
  void sendDatePlan(plan, planned);
  await (await service.next('GET /dates')).answer(200, { enabled: true, dates: [invitation] });
  expect(planned).toHaveBeenCalledWith(9);
  expect(await service.waiting()).toEqual([]);
  const message = "It got through after all, so this one wasn't sent.";
  expect(showAlert).toHaveBeenLastCalledWith({ title: 'Your first choice counts', message });
});

test('a question that was on its way when the app ended is not asked twice', async () => {
  void sendDatePlan(ready(), planned);
  // Taken but left without an answer, as if the app had ended. The draft was written before the
  // request went out.
  await service.next('POST /dates/invite');
  // The same purpose gives the draft the same name, so the new plan finds the doubt of the first
  // one.
  const plan = ready();
  await settle();
  void sendDatePlan(plan, planned);
  await (await service.next('GET /dates')).answer(200, { enabled: true, dates: [invitation] });
  expect([planned.mock.calls, await service.waiting()]).toEqual([[[9]], []]);
  // Time and place are the same as before, so there is nothing to explain.
  expect(showAlert).not.toHaveBeenCalled();
});

test('what the service refused is sent anew; another city has places of its own', async () => {
  const plan = ready();
  void sendDatePlan(plan, planned);
  // A refusal is a clear answer: nothing is in doubt any more, and the next attempt posts without
  // looking through the dates.
  await (await service.next('POST /dates/invite')).answer(409, { detail: 'This time is taken.' });
  expect(showAlert).toHaveBeenCalledWith({ title: 'Your date', message: 'This time is taken.' });
  chooseCity(plan, 'Bulawayo');
  // Can be awaited, because the change of city has emptied the place and nothing is sent.
  await sendDatePlan(plan, planned);
  expect(await service.waiting()).toEqual([]);
  plan.state.setState({ place: { placeId: 4, text: 'Gallery Café' } });
  void sendDatePlan(plan, planned);
  await (await service.next('POST /dates/invite')).answer(200, invitation);
  expect(planned).toHaveBeenCalledWith(9);
});

test('a place that was typed before any city was chosen stays with the first one, also when that is pressed again', () => {
  const plan = openDatePlan({ mode: 'invite', userId: 2 }, OWNER, null);
  const place = { placeId: null, text: 'The tea garden' };
  plan.state.setState({ place });
  // The city was null until now, so the place stays. The second press names the same city and
  // keeps it as well; only Bulawayo empties it.
  chooseCity(plan, 'Harare');
  chooseCity(plan, 'Harare');
  expect(plan.state.getState()).toMatchObject({ city: 'Harare', place });
  chooseCity(plan, 'Bulawayo');
  expect(plan.state.getState().place.text).toBe('');
});

// Stage "plan" yields an offer with the city of the earlier date as the only one. Any other stage
// yields a text in place of the offer.
test('a second date that is planned already is not offered again', async () => {
  const offer = () => fetchPlanOffer({ mode: 'second', dateId: 7 }, OWNER);
  const date = { id: 7, city: 'Harare', stage: 'plan', them: { user_id: 2, name: 'Rudo' } };
  const open = offer();
  await (await service.next('GET /dates/7')).answer(200, date);
  expect(await open).toMatchObject({ name: 'Rudo', city: 'Harare', cities: ['Harare'] });
  const late = offer();
  await (await service.next('GET /dates/7')).answer(200, { ...date, stage: 'done' });
  expect(await late).toBe('This second date is already planned.');
});

const FIVE = ['Harare', 'Bulawayo', 'Mutare', 'Gweru', 'Kariba'];

// Four cities are shown whole, while five are cut to three. A chosen city beyond these is added in
// its own place in the list.
test.each([
  { name: 'four', cities: FIVE.slice(0, 4), chosen: 'Harare', showsAll: false, shown: FIVE.slice(0, 4) },
  { name: 'five', cities: FIVE, chosen: null, showsAll: false, shown: FIVE.slice(0, 3) },
  {
    name: 'five, the last one chosen',
    cities: FIVE,
    chosen: 'Kariba',
    showsAll: false,
    shown: [...FIVE.slice(0, 3), 'Kariba'],
  },
  { name: 'all wanted', cities: FIVE, chosen: 'Kariba', showsAll: true, shown: FIVE },
])('cities in sight: $name', ({ cities, chosen, showsAll, shown }) => {
  expect(shownCities(cities, chosen, showsAll)).toEqual(shown);
});
