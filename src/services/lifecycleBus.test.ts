/*
 * Plays sequences of platform states and waiting times on fake timers and compares what a
 * subscriber hears. Each case also checks that nothing more arrives after the subscription ends.
 */
import { steerPhone } from '../device/steering.web';
import { subscribeToAppLifecycle } from './lifecycleBus';

type Step = 'active' | 'inactive' | 'background' | number;

test.each<{ name: string; steps: Step[]; heard: string[] }>([
  { name: 'away and back for good', steps: ['background', 'active', 5000], heard: ['background', 'foreground'] },
  { name: 'a short look', steps: ['background', 'active', 4999, 'background', 5000], heard: ['background'] },
  {
    name: 'a dialog on the way back starts the wait again',
    steps: ['background', 'active', 3000, 'inactive', 'active', 4999],
    heard: ['background'],
  },
  { name: 'a system dialog', steps: ['inactive', 9000, 'active', 9000], heard: [] },
])('$name', ({ steps, heard }) => {
  jest.useFakeTimers();
  const events: string[] = [];
  // Subscribed first, so its error comes before the other subscriber's turn and must not stop it.
  const stopFaulty = subscribeToAppLifecycle({
    onBackground() {
      throw new Error('faulty');
    },
  });
  const warn = jest.spyOn(console, 'warn').mockImplementation(() => {});
  const stop = subscribeToAppLifecycle({
    onBackground: () => events.push('background'),
    onForeground: () => events.push('foreground'),
  });
  // A number lets that many milliseconds pass; a word sets the platform state.
  for (const step of steps) {
    if (typeof step === 'number') jest.advanceTimersByTime(step);
    else steerPhone('appState', step);
  }
  expect(events).toEqual(heard);
  stop();
  stopFaulty();
  // Runs any timer still pending, to show that unsubscribing has cancelled the wait.
  jest.runAllTimers();
  expect(events).toEqual(heard);
  // The next case starts from an active app, even if this one ended in the background.
  steerPhone('appState', 'active');
  warn.mockRestore();
  jest.useRealTimers();
});
