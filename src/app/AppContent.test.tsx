import { act } from 'react';
import { createRoot } from 'react-dom/client';
import { startPhoneWith } from '../device/scriptedDatabase.web';
import { setShell } from './shellState';
import { bootstrap } from './start/bootstrap';

jest.mock('expo-font', () => ({ useFonts: () => [true, null] }));
jest.mock('./account/AppLockedScreen', () => ({ AppLockedScreen: () => null }));
jest.mock('./account/GateScreen', () => ({ GateScreen: () => 'Rudo’s chats' }));
jest.mock('./navigation/PromptLayer', () => ({ PromptLayer: () => null }));
jest.mock('./updates/UpdateOnOpen', () => ({ UpdateOnOpen: () => null }));
jest.mock('./duties/duties', () => ({ startDuties: () => () => {} }));
jest.mock('./start/bootstrap', () => ({ bootstrap: jest.fn(async () => {}) }));

test('a window that the phone makes anew shows nothing of the member before the start has asked for their unlock', async () => {
  const matchMedia = () => ({ matches: false, addListener() {}, removeListener() {} });
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true, matchMedia });
  await startPhoneWith();
  const { AppContent } = require('./AppContent') as typeof import('./AppContent');
  const open = async () => {
    const box = document.createElement('div');
    const root = createRoot(box);
    await act(async () => root.render(<AppContent />));
    return { box, close: () => act(async () => root.unmount()) };
  };
  const first = await open();
  await act(async () => setShell({ booting: false }));
  expect(first.box.textContent).toContain('Rudo');
  await first.close();

  const second = await open();
  expect(bootstrap).toHaveBeenCalledTimes(2);
  expect(second.box.textContent).not.toContain('Rudo');
  await second.close();
});
