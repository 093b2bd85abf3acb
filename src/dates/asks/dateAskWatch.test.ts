import { startPhoneWith } from '../../device/scriptedDatabase.web';
import { steerPhone } from '../../device/steering';
import { anotherPromptReserved, markPromptOnScreen } from '../../prompts/promptCoordinator';
import { fakeNavigation } from '../../prompts/scriptedNavigation';
import { dateSlotsState } from '../../services/api/dateRecords';
import { answerDateSlot, fetchDateSlots } from '../../services/api/datesApi';
import { loadDate, updateDate } from '../datesStore';
import { watchForDateAsk } from './dateAskWatch';

jest.mock('../../services/api/datesApi', () => ({
  ...jest.requireActual('../../services/api/datesApi'),
  fetchDateSlots: jest.fn(),
}));

const waiting = { enabled: true, dates: [{ id: 7, stage: 'answer', them: { user_id: 2, name: 'Rudo' } }] };

beforeEach(async () => {
  await startPhoneWith();
  jest.useFakeTimers();
  jest.mocked(fetchDateSlots).mockImplementation(async () => dateSlotsState(waiting) ?? Promise.reject());
});
afterEach(() => {
  markPromptOnScreen('app-update', false);
  steerPhone('appState', 'active');
  jest.useRealTimers();
});

const isReserved = () => anotherPromptReserved('add-song');
const pass = (milliseconds: number) => jest.advanceTimersByTimeAsync(milliseconds);

/** Holds back the next answer about the dates. Gives what lets it come. */
function holdDates(): () => void {
  let answer = () => {};
  jest
    .mocked(fetchDateSlots)
    .mockImplementationOnce(
      () => new Promise((resolve) => (answer = () => resolve(dateSlotsState(waiting) ?? raise()))),
    );
  return () => answer();
}

test('a date is asked about once each time the app comes to the front, after the prompt that is up', async () => {
  markPromptOnScreen('app-update', true);
  const ask = jest.fn();
  const end = watchForDateAsk('me', fakeNavigation('Likes'), ask);
  await pass(14_000);
  expect([ask.mock.calls.length, isReserved()]).toEqual([0, true]);
  markPromptOnScreen('app-update', false);
  await pass(500);
  expect(ask).toHaveBeenCalledTimes(1);
  steerPhone('appState', 'background');
  steerPhone('appState', 'active');
  await pass(0);
  expect(ask).toHaveBeenCalledTimes(2);
  end();
  expect(isReserved()).toBe(false);

  const endNext = watchForDateAsk('me', fakeNavigation('Likes'), jest.fn());
  await pass(0);
  const [, onDealtWith] = ask.mock.calls[1];
  onDealtWith();
  expect(isReserved()).toBe(true);
  endNext();
});

test.each([
  ['the other prompt stays', () => pass(16_000)],
  ['the member leaves', async () => steerPhone('appState', 'background')],
])('nothing is asked and the turn is given back when %s', async (_when, happen) => {
  markPromptOnScreen('app-update', true);
  const ask = jest.fn();
  const end = watchForDateAsk('me', fakeNavigation('Likes'), ask);
  await pass(100);
  await happen();
  markPromptOnScreen('app-update', false);
  await pass(1000);
  expect([ask.mock.calls.length, isReserved()]).toEqual([0, false]);
  end();
});

test('the phone keeps the dates that it hears of, but none over what it has learned meanwhile', async () => {
  const end = watchForDateAsk('me', fakeNavigation('Likes'), jest.fn());
  await pass(0);
  const date = loadDate('me', 7);
  expect(date?.stage).toBe('answer');
  steerPhone('appState', 'background');
  steerPhone('appState', 'active');
  if (date) updateDate('me', { ...date, stage: 'off' });
  await pass(0);
  expect(loadDate('me', 7)?.stage).toBe('off');
  steerPhone('appState', 'background');
  steerPhone('appState', 'active');
  await pass(0);
  expect(loadDate('me', 7)?.stage).toBe('answer');
  end();
});

test('an end during the request neither asks, nor takes the turn of the next watch', async () => {
  const answer = holdDates();
  const late = jest.fn();
  watchForDateAsk('me', fakeNavigation('Likes'), late)();
  const ask = jest.fn();
  const end = watchForDateAsk('me', fakeNavigation('Likes'), ask);
  await pass(100);
  answer();
  await pass(100);
  expect([late.mock.calls.length, ask.mock.calls.length, isReserved()]).toEqual([0, 1, true]);
  end();
});

test('nobody is asked over a chat or a payment: the next tab asks', async () => {
  const navigation = fakeNavigation('MeetCheckout');
  const ask = jest.fn();
  const end = watchForDateAsk('me', navigation, ask);
  await pass(20_000);
  navigation.go('Chat');
  await pass(1000);
  expect([ask.mock.calls.length, isReserved()]).toEqual([0, false]);
  navigation.go('Matches');
  await pass(0);
  expect(ask).toHaveBeenCalledTimes(1);
  end();
});

test('an answer given while the dates are asked for again is the last word', async () => {
  const ask = jest.fn();
  const end = watchForDateAsk('me', fakeNavigation('Likes'), ask);
  await pass(0);
  const answer = holdDates();
  steerPhone('appState', 'background');
  steerPhone('appState', 'active');
  const [, onDealtWith] = ask.mock.calls[0];
  onDealtWith();
  answer();
  await pass(1000);
  expect([ask.mock.calls.length, isReserved()]).toEqual([1, false]);
  end();
});

test('nobody is asked about a date that they answered elsewhere while the dates were asked for', async () => {
  const answer = holdDates();
  jest.mocked(fetchDateSlots).mockImplementationOnce(async () => dateSlotsState({ enabled: true }) ?? raise());
  const ask = jest.fn();
  const end = watchForDateAsk('me', fakeNavigation('Likes'), ask);
  // Nobody is signed in, and a failure counts as well: it may have arrived.
  await expect(answerDateSlot(7, true, null, 'me')).rejects.toThrow();
  answer();
  await pass(1000);
  expect([ask.mock.calls.length, isReserved()]).toEqual([0, false]);
  end();
});

test('an app that comes back while it still waits for an answer asks again, as that one may never come', async () => {
  let fail = () => {};
  jest
    .mocked(fetchDateSlots)
    .mockImplementationOnce(() => new Promise((_, reject) => (fail = () => reject(new Error('The line is dead.')))));
  const ask = jest.fn();
  const end = watchForDateAsk('me', fakeNavigation('Likes'), ask);
  steerPhone('appState', 'background');
  steerPhone('appState', 'active');
  fail();
  await pass(0);
  expect(ask).toHaveBeenCalledTimes(1);
  end();
});

const raise = (): never => {
  throw new Error('That is no state.');
};
