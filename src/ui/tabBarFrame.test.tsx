import { act, type ReactNode } from 'react';
import { createRoot } from 'react-dom/client';
import { Animated } from 'react-native';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import { setTabBarHidden, useNewTabBar } from './tabBarFrame';

jest.mock('./useReducedMotion', () => ({ isMotionReduced: () => false }));
// Otherwise no movement takes time in a test.
jest.mock('react-native-web/dist/exports/Platform', () => {
  const { default: platform } = jest.requireActual('react-native-web/dist/exports/Platform');
  return { __esModule: true, default: { ...platform, isTesting: false } };
});

const metrics = { frame: { x: 0, y: 0, width: 360, height: 640 }, insets: { top: 0, right: 0, bottom: 0, left: 0 } };

function Bar() {
  return <Animated.View role="tablist" style={{ transform: [{ translateY: useNewTabBar().slide }] }} />;
}

test.each([
  { name: 'gone', hidden: true },
  { name: 'on its way back', hidden: false },
])('a bar stands in its place although a gate closed while the one before was $name', async ({ hidden }) => {
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true });
  jest.useFakeTimers();
  const root = createRoot(document.body);
  const show = (shown: ReactNode) =>
    act(async () => root.render(<SafeAreaProvider initialMetrics={metrics}>{shown}</SafeAreaProvider>));
  const move = (away: boolean, forMs: number) =>
    act(async () => {
      setTabBarHidden(away);
      jest.advanceTimersByTime(forMs);
    });
  const place = () => document.querySelector<HTMLElement>('[role="tablist"]')?.style.transform;
  await show(<Bar />);
  await move(true, 500);
  expect(place()).toBe('translateY(73px)');
  await move(hidden, 0);
  await show(null);
  await show(<Bar />);
  expect(place()).toBe('translateY(0px)');
  await move(true, 500);
  expect(place()).toBe('translateY(73px)');
  await act(async () => root.unmount());
});
