import { showAlert } from '../device/alert';
import { steerPhone } from '../device/steering';
import {
  anotherPromptOnScreen,
  anotherPromptReserved,
  anotherPromptShownThisLaunch,
  markPromptOnScreen,
  reservePrompt,
} from './promptCoordinator';
import { startActiveClock, type TurnDecision, takeQuietTabTurn } from './quietTabTurn';
import { fakeNavigation } from './scriptedNavigation';

function wait(first: string, decide: () => TurnDecision | Promise<TurnDecision>, needsCalm = false) {
  const navigation = fakeNavigation(first);
  const show = jest.fn();
  const clock = startActiveClock();
  const end = takeQuietTabTurn({
    name: 'add-song',
    navigation,
    settleMs: 1500,
    clock: needsCalm ? clock : undefined,
    decide,
    show,
  });
  return { navigation, show, end };
}

beforeEach(() => jest.useFakeTimers());
afterEach(() => {
  markPromptOnScreen('add-song', false);
  jest.useRealTimers();
});

test('a prompt never stands in its own way, and what was shown stays known', () => {
  markPromptOnScreen('verify-profile', true);
  expect(anotherPromptOnScreen('verify-profile')).toBe(false);
  expect(anotherPromptOnScreen('add-song')).toBe(true);
  markPromptOnScreen('verify-profile', false);
  expect(anotherPromptOnScreen('add-song')).toBe(false);
  expect(anotherPromptShownThisLaunch('add-song')).toBe(true);
  reservePrompt('matchmaker', true);
  expect([anotherPromptReserved('matchmaker'), anotherPromptReserved('add-song')]).toEqual([false, true]);
  reservePrompt('matchmaker', false);
  expect(anotherPromptReserved('add-song')).toBe(false);
});

test('a member who moves on while the decision is awaited sees the prompt once', async () => {
  let answer: (decision: TurnDecision) => void = () => {};
  const decide = jest.fn(() => new Promise<TurnDecision>((resolve) => (answer = resolve)));
  const { navigation, show } = wait('Likes', decide);
  await jest.advanceTimersByTimeAsync(1500);
  navigation.go('Matches');
  await jest.advanceTimersByTimeAsync(5000);
  expect(decide).toHaveBeenCalledTimes(1);
  answer('show');
  await jest.advanceTimersByTimeAsync(0);
  expect(anotherPromptOnScreen('app-update')).toBe(true);
  navigation.go('Likes');
  await jest.advanceTimersByTimeAsync(10_000);
  expect(show).toHaveBeenCalledTimes(1);
  expect(decide).toHaveBeenCalledTimes(1);
});

test('nothing shows over a screen that was opened during the decision; the next quiet tab tries again', async () => {
  const { navigation, show } = wait('Likes', async (): Promise<TurnDecision> => 'show');
  jest.advanceTimersByTime(1500);
  navigation.go('Chat');
  await jest.advanceTimersByTimeAsync(5000);
  expect(show).not.toHaveBeenCalled();
  navigation.go('Matches');
  await jest.advanceTimersByTimeAsync(1500);
  expect(show).toHaveBeenCalledTimes(1);
});

test.each([
  { name: 'the turn ends during the decision', disturb: (turn: ReturnType<typeof wait>) => turn.end() },
  { name: 'another prompt came first', disturb: () => markPromptOnScreen('match-moment', true) },
  { name: 'the member left the app', disturb: () => steerPhone('appState', 'background') },
  { name: 'a question to the member is open', disturb: () => showAlert({ title: 'Block Rudo?' }) },
])('silent when $name', async ({ disturb }) => {
  const turn = wait('Likes', async (): Promise<TurnDecision> => {
    disturb(turn);
    return 'show';
  });
  await jest.advanceTimersByTimeAsync(3000);
  expect(turn.show).not.toHaveBeenCalled();
  markPromptOnScreen('match-moment', false);
  steerPhone('appState', 'active');
  document.querySelector('dialog')?.remove();
});

test('the app has to be open for a while, without a break', async () => {
  const { navigation, show } = wait('Likes', () => 'show', true);
  await jest.advanceTimersByTimeAsync(6000);
  steerPhone('appState', 'background');
  steerPhone('appState', 'active');
  await jest.advanceTimersByTimeAsync(4000);
  navigation.go('Matches');
  await jest.advanceTimersByTimeAsync(3000);
  expect(show).not.toHaveBeenCalled();
  await jest.advanceTimersByTimeAsync(1000);
  navigation.go('Likes');
  await jest.advanceTimersByTimeAsync(1500);
  expect(show).toHaveBeenCalledTimes(1);
});
