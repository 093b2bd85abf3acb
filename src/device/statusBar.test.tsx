/*
 * Mounts the phone's status bar over a fake native module and compares the last value that
 * `setDark` received after each render.
 */
import { act } from 'react';
import { createRoot } from 'react-dom/client';

const mockButtons: boolean[] = [];

jest.mock('expo', () => ({
  requireOptionalNativeModule: () => ({ setDark: async (isDark: boolean) => void mockButtons.push(isDark) }),
}));
jest.mock('expo-status-bar', () => ({ StatusBar: () => null }));

// The phone's own form; a plain import gives the browser's.
const { StatusBar } = jest.requireActual<typeof import('./statusBar')>('./statusBar.tsx');

test('the navigation buttons follow the theme, and the screen that lies over it', () => {
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true });
  const root = createRoot(document.createElement('div'));
  const show = (theme: 'light' | 'dark', hasCamera: boolean) => {
    // Emptied first, so that a render that sends nothing gives undefined and not the value of the
    // step before.
    mockButtons.length = 0;
    act(() =>
      root.render(
        <>
          <StatusBar style={theme} />
          {hasCamera && <StatusBar style="light" />}
        </>,
      ),
    );
    return mockButtons.at(-1);
  };
  expect(show('dark', false)).toBe(true);
  expect(show('light', false)).toBe(false);
  expect(show('light', true)).toBe(false);
  // The theme's bar keeps its place in the map when its style changes, so the later bar's light
  // still counts.
  expect(show('dark', true)).toBe(false);
  expect(show('dark', false)).toBe(true);
});
