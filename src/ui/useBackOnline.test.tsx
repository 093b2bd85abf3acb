import { act } from 'react';
import { createRoot } from 'react-dom/client';
import { useBackOnline } from './useBackOnline';

const tell = jest.fn();

function Listener() {
  useBackOnline(tell);
  return null;
}

test('the network is back once for each time that it was gone', async () => {
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true });
  const root = createRoot(document.createElement('div'));
  await act(async () => root.render(<Listener />));
  const onLine = jest.spyOn(navigator, 'onLine', 'get');
  const told = [true, false, true, true, false, true].map((isOnline) => {
    onLine.mockReturnValue(isOnline);
    window.dispatchEvent(new Event(isOnline ? 'online' : 'offline'));
    return tell.mock.calls.length;
  });
  expect(told).toEqual([0, 0, 1, 1, 1, 2]);
  await act(async () => root.unmount());
});
