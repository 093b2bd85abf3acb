/*
 * Runs the rating question and the matchmaker through their real waiting loops, on fake timers and
 * with a scripted service and navigation. Each group has a wait helper that starts one loop and
 * hands back what a test steers or inspects. The coordinator's sets outlive a single test, so what
 * a loop marks or reserves has to be taken back.
 */
import { emitMatchmakingEvent } from '../services/matchmakingBus';
import { playService, reply } from '../services/requests/scriptedService';
import { noteHappyMoment } from './happyMoments';
import { watchForMatchmaker } from './matchmakerTurn';
import { anotherPromptReserved, markPromptOnScreen } from './promptCoordinator';
import { awaitHappyMoment } from './ratingTurn';
import { fakeNavigation } from './scriptedNavigation';

// noteHappyMoment tells nobody unless the build has a rating store, so the rating tests need a
// Google Play build.
jest.mock('../services/buildFlags', () => ({ isGooglePlayBuild: () => true }));
jest.mock('../services/requests/requestRoad', () => ({
  authFetch: (path: string, init: RequestInit) => fetch(`https://service.example${path}`, init),
}));

beforeEach(() => jest.useFakeTimers());
afterEach(() => {
  // Showing the matchmaker marks it as on screen, and no code in these tests lowers it; left
  // there, it would block prompts of other names.
  markPromptOnScreen('matchmaker', false);
  jest.useRealTimers();
  jest.restoreAllMocks();
});

/**
 * The async variant lets promises settle between timers, which the loops need because they await
 * the service before setting the next timer.
 */
const pass = (milliseconds: number) => jest.advanceTimersByTimeAsync(milliseconds);

describe('the question whether the app is liked', () => {
  // The gate is an object so that a test can close it after the wait has begun; mayShow reads it
  // afresh at each call.
  function wait(first: string, isWanted: () => boolean | Promise<boolean>) {
    const asked = playService(async ({ path }) =>
      path.startsWith('/app-rating/prompt') ? reply(200, { show: await isWanted() }) : reply(200, { id: 7 }),
    );
    const navigation = fakeNavigation(first);
    const gate = { isOpen: true };
    const show = jest.fn();
    const end = awaitHappyMoment({ navigation, mayShow: () => gate.isOpen, show });
    return { asked, navigation, gate, show, end };
  }

  // Chat is no tab, so nine minutes pass without a request, and the moment is still fresh on
  // Matches. The second one spends eleven minutes in Chat and has lapsed.
  test('waits for a tab, for ten minutes at the most', async () => {
    const { asked, navigation, show, end } = wait('Chat', () => true);
    noteHappyMoment('conversation');
    await pass(9 * 60_000);
    expect(asked).toEqual([]);
    navigation.go('Matches');
    await pass(1200);
    expect(show).toHaveBeenCalledWith({ id: 7, occasion: { trigger: 'conversation', store: 'play' } });
    noteHappyMoment('date');
    navigation.go('Chat');
    await pass(11 * 60_000);
    navigation.go('Matches');
    await pass(5000);
    expect(show).toHaveBeenCalledTimes(1);
    end();
  });

  test('is not put where the app was locked while the service was asked, nor counted as shown', async () => {
    // Holds the service's reply open, so the gate can close between the question and the answer.
    let answer = (_wanted: boolean) => {};
    const { asked, gate, show, end } = wait('Likes', () => new Promise((resolve) => (answer = resolve)));
    noteHappyMoment('date');
    await pass(1200);
    gate.isOpen = false;
    answer(true);
    await pass(1000);
    expect(show).not.toHaveBeenCalled();
    // The list has no call to /app-rating/shown, so the service doesn't count a card that nobody
    // saw.
    expect(asked.map(({ path }) => path)).toEqual(['/app-rating/prompt?trigger=date&store=play']);
    end();
  });

  test('is not asked again after a moment for which the service wants none', async () => {
    const { asked, end } = wait('Likes', () => false);
    for (const moment of ['date', 'date', 'conversation'] as const) {
      noteHappyMoment(moment);
      await pass(2000);
    }
    // Three moments make two requests: the second 'date' is held back by the refusal of the first,
    // while 'conversation' is still asked about.
    expect(asked).toHaveLength(2);
    end();
  });
});

describe('the matchmaker', () => {
  // onLook runs during the second request, when the loop has already found the moment good but has
  // no answer yet.
  const wait = (first: string, state: object, onLook = () => {}) => {
    const asked = playService(() => {
      // The first call only tells whose turn it is.
      if (asked.length === 2) onLook();
      return reply(200, state);
    });
    const navigation = fakeNavigation(first);
    const show = jest.fn();
    const watch = watchForMatchmaker();
    const end = watch.ask(navigation, show);
    return { asked, navigation, show, watch, end };
  };

  test('keeps the next turn for itself until it is up', async () => {
    const { show, watch } = wait('Likes', { ask: true, ask_first: true });
    await pass(100);
    expect(anotherPromptReserved('add-song')).toBe(true);
    // Looks fall at 1, 6 and 11 seconds. At 7.1 seconds two have passed in vain; the third shows
    // the prompt and frees the reservation.
    await pass(7000);
    expect(show).not.toHaveBeenCalled();
    await pass(5000);
    expect(show).toHaveBeenCalledTimes(1);
    expect(anotherPromptReserved('add-song')).toBe(false);
    // Showing has already ended the ask, so just the watch with its listeners is left to stop.
    watch.stop();
  });

  test('leaves a member alone who swipes, until they come back', async () => {
    const { navigation, show, watch, end } = wait('Meets', { ask: true });
    emitMatchmakingEvent({ type: 'swipe_submitted' });
    // No time has passed since the start, so the first look, due after a second, already finds
    // Explore.
    navigation.go('Explore');
    await pass(60_000);
    expect(show).not.toHaveBeenCalled();
    navigation.go('Meets');
    await pass(1000);
    expect(show).toHaveBeenCalledTimes(1);
    end();
    watch.stop();
  });

  test('does not follow the member to a tab whose own explanation is still to be read', async () => {
    // The note check passes on Likes, then the tab changes during the request. The second check
    // finds Explore's note unread and puts the question off.
    const { navigation, show, watch, end } = wait('Likes', { ask: true }, () => navigation.go('Explore'));
    await pass(60_000);
    expect(show).not.toHaveBeenCalled();
    navigation.go('Matches');
    await pass(1000);
    expect(show).toHaveBeenCalledTimes(1);
    end();
    watch.stop();
  });

  test('asks the service no more once it wants nothing', async () => {
    const { asked, navigation, show, watch } = wait('Likes', { ask: false });
    await pass(15_000);
    // By now a look has received ask: false and ended the loop, which also drops the navigation
    // listener, so changing tabs starts no new look.
    const calls = asked.length;
    navigation.go('Matches');
    await pass(120_000);
    expect([asked.length, show.mock.calls.length]).toEqual([calls, 0]);
    watch.stop();
  });

  test('gives its turn back when it may not show any more, also if the service answers late', async () => {
    // With 100 the reservation is made and end() must release it. With 0 the reply may come after
    // end(), and the isOver check then keeps it from reserving a turn that nobody would give back.
    for (const answeredAfter of [100, 0]) {
      const { end, watch } = wait('Likes', { ask: true, ask_first: true });
      await pass(answeredAfter);
      end();
      await pass(100);
      expect(anotherPromptReserved('add-song')).toBe(false);
      watch.stop();
    }
  });
});
