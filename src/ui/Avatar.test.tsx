import { act } from 'react';
import { createRoot } from 'react-dom/client';
import { loadBrowserFiles } from '../device/files';
import { loadBrowserDatabases } from '../device/sqlite';
import { Avatar } from './Avatar';

test('a face that failed without a network loads once there is one', async () => {
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true });
  await Promise.all([loadBrowserDatabases(), loadBrowserFiles()]);
  const box = document.createElement('div');
  const root = createRoot(box);
  const onLine = jest.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  await act(async () => root.render(<Avatar uri="https://media/rudo.jpg" size={40} name="Rudo" />));
  await act(async () => void box.querySelector('img')?.dispatchEvent(new Event('error')));
  expect([box.textContent, box.querySelector('img')]).toEqual(['R', null]);
  onLine.mockRestore();
  await act(async () => void window.dispatchEvent(new Event('online')));
  expect(box.querySelector('img')?.src).toBe('https://media/rudo.jpg');
  await act(async () => root.unmount());
});
