/*
 * Mounts the app's root twice without closing the first tree, as happens when the phone replaces a
 * window while the code runs on. It follows the text of both trees, the starts and stops of the
 * duties, and the generation count in the shell state they share.
 */
import { act } from 'react';
import { createRoot } from 'react-dom/client';
import { startPhoneWith } from '../device/scriptedDatabase.web';
import { getShell, setShell } from './shellState';
import { bootstrap } from './start/bootstrap';

/**
 * Jest lifts the mock calls above this line and lets their factories use an outer variable only if
 * its name begins with "mock".
 */
const mockDuties: string[] = [];

jest.mock('expo-font', () => ({ useFonts: () => [true, null] }));
jest.mock('./account/AppLockedScreen', () => ({ AppLockedScreen: () => null }));
jest.mock('./account/GateScreen', () => ({ GateScreen: () => 'Rudo’s chats' }));
jest.mock('./navigation/PromptLayer', () => ({ PromptLayer: () => null }));
jest.mock('./updates/UpdateOnOpen', () => ({ UpdateOnOpen: () => null }));
jest.mock('./duties/duties', () => ({
  startDuties() {
    mockDuties.push('start');
    return () => mockDuties.push('stop');
  },
}));
// Does nothing, so the start stays open until the test itself sets booting to false.
jest.mock('./start/bootstrap', () => ({ bootstrap: jest.fn(async () => {}) }));

test('a window that the phone makes anew shows nothing of the member before the start has asked for their unlock', async () => {
  const matchMedia = () => ({ matches: false, addListener() {}, removeListener() {} });
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true, matchMedia });
  await startPhoneWith();
  // Required here, since an import would load it before matchMedia and the phone are set up.
  const { AppContent } = require('./AppContent') as typeof import('./AppContent');
  const open = async () => {
    const box = document.createElement('div');
    const root = createRoot(box);
    await act(async () => root.render(<AppContent />));
    return { text: () => box.textContent, close: () => act(async () => root.unmount()) };
  };
  const old = await open();
  await act(async () => setShell({ booting: false }));
  expect(old.text()).toContain('Rudo');

  const { authGeneration } = getShell();
  const anew = await open();
  // The second mount restarts the shared shell, so the old tree has to go blank as well as the new
  // one.
  expect([old.text(), anew.text()].join()).not.toContain('Rudo');
  expect(jest.mocked(bootstrap)).toHaveBeenCalledTimes(2);
  // The earlier duties stop before the new ones start, so two sets don't run side by side.
  expect(mockDuties).toEqual(['start', 'stop', 'start']);
  // Android lets go of the old window last, which must not disturb what runs for the new one.
  await old.close();
  expect(mockDuties).toHaveLength(3);
  // One step up for the second mount; closing the old tree adds none.
  expect(getShell().authGeneration).toBe(authGeneration + 1);
  await act(async () => setShell({ booting: false }));
  expect(anew.text()).toContain('Rudo');
  await anew.close();
  // The newer tree still ends its own duties when it closes.
  expect(mockDuties).toEqual(['start', 'stop', 'start', 'stop']);
});
