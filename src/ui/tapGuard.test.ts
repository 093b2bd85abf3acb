import { tellAlertEnd } from '../device/alertEnd';
import { noticeRoom } from './noticeRoom';
import { holdTaps, whenMeant } from './tapGuard';

interface Tap {
  /** Since the tap before it. */
  after: number;
  on: string;
  called?: string;
  at?: [x: number, y: number] | null;
}

beforeAll(() => {
  jest.useFakeTimers();
  jest.spyOn(console, 'debug').mockReturnValue();
});
afterEach(() => jest.advanceTimersByTime(1000));

function taken(taps: readonly Tap[]): string[] {
  const takers: string[] = [];
  const targets = new Map(taps.map(({ on }) => [on, {}]));
  for (const { after, on, called, at = [100, 500] } of taps) {
    jest.advanceTimersByTime(after);
    const [pageX, pageY] = at ?? [];
    const event = { currentTarget: targets.get(on), nativeEvent: { pageX, pageY } as { pageX: number; pageY: number } };
    whenMeant(() => takers.push(called ?? on), called)(event);
  }
  return takers;
}

test.each<{ name: string; taps: Tap[]; takers: string[] }>([
  {
    name: 'the next row has moved up under the finger',
    taps: [
      { after: 0, on: 'first cross' },
      { after: 150, on: 'second cross', at: [106, 492] },
    ],
    takers: ['first cross'],
  },
  {
    name: 'and a third tap belongs to the same burst',
    taps: [
      { after: 0, on: 'first cross' },
      { after: 200, on: 'second cross' },
      { after: 200, on: 'second cross' },
    ],
    takers: ['first cross'],
  },
  {
    name: 'the same button has become another one',
    taps: [
      { after: 0, on: 'button', called: 'Start' },
      { after: 150, on: 'button', called: 'Yes' },
    ],
    takers: ['Start'],
  },
  {
    name: 'who has looked may tap there',
    taps: [
      { after: 0, on: 'first cross' },
      { after: 320, on: 'second cross' },
    ],
    takers: ['first cross', 'second cross'],
  },
  {
    name: 'one like after the other',
    taps: [
      { after: 0, on: 'like' },
      { after: 90, on: 'like' },
      { after: 90, on: 'like' },
    ],
    takers: ['like', 'like', 'like'],
  },
  {
    name: 'two thumbs on a list of choices',
    taps: [
      { after: 0, on: 'music' },
      { after: 80, on: 'hiking', at: [100, 548] },
    ],
    takers: ['music', 'hiking'],
  },
  {
    name: 'a screen reader taps wherever it is',
    taps: [
      { after: 0, on: 'first cross', at: null },
      { after: 50, on: 'second cross', at: null },
    ],
    takers: ['first cross', 'second cross'],
  },
])('$name', ({ taps, takers }) => {
  expect(taken(taps)).toEqual(takers);
});

test.each([
  { what: 'what has just covered the screen', begin: holdTaps },
  { what: 'what an alert has just uncovered', begin: tellAlertEnd },
  { what: 'what a notice above has just moved', begin: () => noticeRoom.setState(54) },
])('$what takes no tap yet, nor the rest of a burst', ({ begin }) => {
  begin();
  expect(taken([{ after: 250, on: 'keep browsing' }])).toEqual([]);
  expect(taken([{ after: 200, on: 'keep browsing' }])).toEqual([]);
  expect(taken([{ after: 320, on: 'keep browsing' }])).toEqual(['keep browsing']);
});
