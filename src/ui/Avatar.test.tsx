/*
 * Renders an Avatar into a detached box, makes its image fail, and checks that the photo is tried
 * again after either of two events: the network returns, or the app comes back to the front. In
 * between, the letter has to stand in for the photo.
 */
import { act } from 'react';
import { createRoot } from 'react-dom/client';
import { loadBrowserFiles } from '../device/files';
import { loadBrowserDatabases } from '../device/sqlite';
import { steerPhone } from '../device/steering';
import { Avatar } from './Avatar';

/**
 * The getter changes before the event goes out, so a listener that reads navigator.onLine finds
 * the new state.
 */
const setOnline = (isOnline: boolean) => {
  jest.spyOn(navigator, 'onLine', 'get').mockReturnValue(isOnline);
  window.dispatchEvent(new Event(isOnline ? 'online' : 'offline'));
};

test.each([
  { name: 'once there is a network again', leave: () => setOnline(false), comeBack: () => setOnline(true) },
  {
    name: 'once the member is back, when the network was only bad',
    leave: () => steerPhone('appState', 'background'),
    comeBack: () => steerPhone('appState', 'active'),
  },
])('a face that failed loads $name', async ({ leave, comeBack }) => {
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true });
  await Promise.all([loadBrowserDatabases(), loadBrowserFiles()]);
  const box = document.createElement('div');
  const root = createRoot(box);
  await act(async () => root.render(<Avatar uri="https://media/rudo.jpg" size={40} name="Rudo" />));
  // The error is sent by hand, which makes the failure independent of any real loading.
  await act(async () => void box.querySelector('img')?.dispatchEvent(new Event('error')));
  await act(async () => leave());
  // "R" is the first letter of "Rudo"; leaving alone must not bring the image back.
  expect([box.textContent, box.querySelector('img')]).toEqual(['R', null]);
  await act(async () => comeBack());
  expect(box.querySelector('img')?.src).toBe('https://media/rudo.jpg');
  await act(async () => root.unmount());
  jest.restoreAllMocks();
});
