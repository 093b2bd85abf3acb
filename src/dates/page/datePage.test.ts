import { showAlert } from '../../device/alert';
import { startPhoneWith } from '../../device/scriptedDatabase.web';
import { settle } from '../../device/scriptedSettle';
import { type DateSlot, dateSlot, dateSlotsState } from '../../services/api/dateRecords';
import { fetchDateSlot } from '../../services/api/datesApi';
import { ApiError } from '../../services/requests/apiErrors';
import { loadDates, saveDates } from '../datesStore';
import { actOnDate, loadDatePage, openDatePage } from './datePage';

jest.mock('../../services/api/datesApi', () => ({ fetchDateSlot: jest.fn() }));
jest.mock('../../device/alert', () => ({ showAlert: jest.fn() }));

const date = (stage: DateSlot['stage']): DateSlot => {
  const read = dateSlot({ id: 7, stage });
  if (!read) throw new Error('That is no date.');
  return read;
};

/** The service answers when the test says so. */
function nextLoad(): (stage: DateSlot['stage']) => void {
  let answer = (_date: DateSlot) => {};
  jest.mocked(fetchDateSlot).mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  return (stage) => answer(date(stage));
}

beforeEach(() => startPhoneWith());

test('a date opens as it was last known, and the list of dates has what became of it', async () => {
  const state = dateSlotsState({ enabled: true, dates: [date('after'), { id: 8 }] });
  if (state) saveDates('me', state);
  const page = openDatePage('me', 7);
  expect(page.state.getState().date?.stage).toBe('after');
  await actOnDate(page, 'We met', async () => date('again'));
  expect(loadDates('me')?.dates.map(({ id, stage }) => [id, stage])).toEqual([
    [7, 'again'],
    [8, 'unknown'],
  ]);
});

test.each([
  { name: 'no answer: the saved copy stays', status: 503, shown: 'on', saved: [7, 8] },
  { name: 'refused: it is forgotten', status: 404, shown: undefined, saved: [8] },
])('a load fails, $name, and an older answer changes nothing of that', async ({ status, shown, saved }) => {
  const state = dateSlotsState({ enabled: true, dates: [date('on'), { id: 8 }] });
  if (state) saveDates('me', state);
  const page = openDatePage('me', 7);
  const answerOld = nextLoad();
  const old = loadDatePage(page);
  jest.mocked(fetchDateSlot).mockRejectedValueOnce(new ApiError('No.', status));
  await loadDatePage(page);
  answerOld('on');
  await old;
  const { date: left, problem } = page.state.getState();
  expect([left?.stage, problem, loadDates('me')?.dates.map(({ id }) => id)]).toEqual([shown, 'No.', saved]);
});

test('a load that began before an action does not bring the old stage back; a later one counts', async () => {
  const page = openDatePage('me', 7);
  const answer = nextLoad();
  const load = loadDatePage(page);
  await actOnDate(page, 'Yes', async () => date('on'));
  answer('answer');
  await load;
  expect(page.state.getState()).toMatchObject({ date: { stage: 'on' }, busy: null });
  const later = nextLoad();
  const reload = loadDatePage(page);
  later('after');
  await reload;
  expect(page.state.getState().date?.stage).toBe('after');
});

test('a load that began before an action whose answer was lost does not bring the old stage back', async () => {
  const page = openDatePage('me', 7);
  const answerOld = nextLoad();
  const old = loadDatePage(page);
  const answerFresh = nextLoad();
  await actOnDate(page, 'Yes', () => Promise.reject(new Error('No network.')));
  answerFresh('on');
  answerOld('answer');
  await old;
  expect(page.state.getState().date?.stage).toBe('on');
});

test('a suggestion for which it is too late makes room for the place of the other', async () => {
  const page = openDatePage('me', 7);
  const place = { placeId: null, text: 'Rose garden' };
  page.state.setState({ date: date('answer'), step: 'confirm', isSuggesting: true, place });
  const answer = nextLoad();
  const load = loadDatePage(page);
  answer('answer');
  await load;
  expect(page.state.getState()).toMatchObject({ step: 'place', isSuggesting: false, place: { text: '' } });
});

test('one action runs at a time; a failed one is told of, and the date is asked for again', async () => {
  const page = openDatePage('me', 7);
  page.state.setState({ date: date('confirm'), isMoreOpen: true, step: 'place' });
  const second = jest.fn();
  const answer = nextLoad();
  const first = actOnDate(page, 'Yes', () => Promise.reject(new Error('It is off.')));
  await actOnDate(page, 'No', second);
  await first;
  answer('off');
  expect(second).not.toHaveBeenCalled();
  expect(showAlert).toHaveBeenCalledWith({ title: 'Your date', message: 'It is off.' });
  await settle();
  const fresh = { date: { stage: 'off' }, busy: null, isMoreOpen: false, step: 'person' };
  expect(page.state.getState()).toMatchObject(fresh);
});
