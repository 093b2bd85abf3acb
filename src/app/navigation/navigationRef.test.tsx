import { NavigationContainer } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { act } from 'react';
import { createRoot, type Root } from 'react-dom/client';
import { steerPhone } from '../../device/steering';
import { FOREGROUND_SETTLE_MS } from '../../services/lifecycleBus';
import { useFocusedForegroundRefresh } from '../../ui/useFocusedForegroundRefresh';
import {
  currentRouteName,
  isMainStackMounted,
  navigationRef,
  openRoute,
  openRouteNames,
  subscribeToRouteChanges,
} from './navigationRef';

const Stack = createNativeStackNavigator();
const refreshHome = jest.fn();

function Home() {
  useFocusedForegroundRefresh(refreshHome);
  return null;
}

const Other = () => null;

/** Another first screen stands for another stack, as behind the gates. */
const Screens = ({ names }: { names: readonly string[] }) => (
  <NavigationContainer key={names[0]} ref={navigationRef}>
    {names.length > 0 && (
      <Stack.Navigator>
        {names.map((name) => (
          <Stack.Screen key={name} name={name} component={name === 'Home' ? Home : Other} />
        ))}
      </Stack.Navigator>
    )}
  </NavigationContainer>
);

let root: Root;
const show = (...names: string[]) => act(async () => root.render(<Screens names={names} />));
const go = (routeName: 'Home' | 'Chat' | 'Inbox') => act(async () => openRoute({ routeName }));

beforeAll(() => {
  const noSizes = class {
    observe() {}
    unobserve() {}
    disconnect() {}
  };
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true, ResizeObserver: noSizes });
});

beforeEach(() => {
  root = createRoot(document.body);
});

afterEach(() => act(async () => root.unmount()));

test('the main stack is known as soon as it is there, also after a crash; an open screen is gone back to', async () => {
  const seen: unknown[] = [];
  const stop = subscribeToRouteChanges(() => seen.push([currentRouteName(), isMainStackMounted()]));
  expect([currentRouteName(), isMainStackMounted()]).toEqual([null, false]);
  await show('Login', 'Signup');
  await show();
  await show('Home', 'Chat', 'Inbox');
  expect(seen.splice(0)).toEqual([
    ['Login', false],
    [null, false],
    ['Home', true],
  ]);
  await act(async () => root.unmount());
  root = createRoot(document.body);
  await show('Home', 'Chat', 'Inbox');
  expect(seen.splice(0)).toEqual([['Home', true]]);

  for (const name of ['Inbox', 'Home', 'Chat', 'Inbox', 'Chat'] as const) await go(name);
  expect(openRouteNames()).toEqual(['Home', 'Chat']);
  stop();
});

test('a screen refreshes when it gains focus, and with each return to the app while it has it', async () => {
  jest.useFakeTimers();
  const comeBack = () =>
    act(async () => {
      steerPhone('appState', 'background');
      steerPhone('appState', 'active');
      jest.advanceTimersByTime(FOREGROUND_SETTLE_MS);
    });
  const refreshes = () => refreshHome.mock.calls.splice(0).length;
  refreshes();
  await show('Home', 'Chat');
  expect(refreshes()).toBe(1);
  await comeBack();
  expect(refreshes()).toBe(1);
  await go('Chat');
  await comeBack();
  expect(refreshes()).toBe(0);
  await go('Home');
  expect(refreshes()).toBe(1);
  jest.useRealTimers();
});
