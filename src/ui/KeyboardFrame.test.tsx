import { act } from 'react';
import { createRoot } from 'react-dom/client';
import { SafeAreaInsetsContext } from 'react-native-safe-area-context';

const BARS = { top: 32, right: 0, bottom: 48, left: 0 };
const KEYBOARD_HEIGHT = 348;

/** Reanimated asks for it while it loads. */
function loadFrame() {
  Object.assign(globalThis, { matchMedia: () => ({ matches: false }) });
  const { makeMutable } = require('react-native-reanimated') as typeof import('react-native-reanimated');
  const { KeyboardContext } =
    require('react-native-keyboard-controller') as typeof import('react-native-keyboard-controller');
  const { KeyboardFrame } = require('./KeyboardFrame') as typeof import('./KeyboardFrame');
  const openKeyboard = {
    reanimated: { progress: makeMutable(1), height: makeMutable(-KEYBOARD_HEIGHT) },
    setKeyboardHandlers: () => () => {},
  };
  return ({ panelHeight }: { panelHeight: number }) => (
    <SafeAreaInsetsContext.Provider value={BARS}>
      <KeyboardContext.Provider value={openKeyboard as never}>
        <KeyboardFrame panelHeight={panelHeight}>{null}</KeyboardFrame>
      </KeyboardContext.Provider>
    </SafeAreaInsetsContext.Provider>
  );
}

test('a panel in the place of the keyboard takes its room, not more', async () => {
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true });
  const Frame = loadFrame();
  const box = document.createElement('div');
  document.body.append(box);
  const root = createRoot(box);
  const roomIsMade = async (panelHeight: number, room: string) => {
    await act(async () => root.render(<Frame panelHeight={panelHeight} />));
    const frame = box.firstElementChild as HTMLElement;
    for (let frames = 0; frames < 30 && frame.style.paddingTop !== room; frames += 1) {
      await act(() => new Promise<unknown>((resolve) => requestAnimationFrame(resolve)));
    }
    expect([frame.style.paddingTop, frame.style.paddingBottom]).toEqual([room, '48px']);
  };
  await roomIsMade(0, '300px');
  await roomIsMade(300, '0px');
  await roomIsMade(260, '40px');
  await roomIsMade(0, '300px');
  await act(async () => root.unmount());
});
