import { type ReactNode, useState } from 'react';
import { Animated, Dimensions, Keyboard, type ScaledSize } from 'react-native';
import {
  type FocusedInputLayoutChangedEvent,
  type KeyboardAnimationContext,
  KeyboardContext,
  KeyboardController,
  KeyboardEvents,
  WindowDimensionsEvents,
} from 'react-native-keyboard-controller';
import { makeMutable } from 'react-native-reanimated';
import { subscribeToPhone } from './steering';

interface MoveHandler {
  workletEventHandler: { listeners: Record<string, (event: { nativeEvent: object }) => void> };
}

const MOVES = ['onKeyboardMoveStart', 'onKeyboardMove', 'onKeyboardMoveEnd'];

/** Lies over the window's lower edge, as a keyboard does: what is under it can be neither seen nor tapped. */
function drawKeyboard(height: number): void {
  const drawn = document.getElementById('keyboard') ?? document.body.appendChild(document.createElement('div'));
  drawn.id = 'keyboard';
  drawn.style.cssText = `position: fixed; z-index: 99999; inset: auto 0 0; height: ${height}px; background: #BBB`;
  // The browser scrolls to the field that is written in, and would take what lies under the keyboard for visible.
  drawn.innerHTML = `<style>* { scroll-padding-bottom: ${height}px }</style>`;
}

/** The browser has no keyboard. This one tells the app of itself as a phone's does, at `phone.emit('keyboard', …)`. */
function playKeyboard(): KeyboardAnimationContext {
  const handlers = new Set<MoveHandler>();
  const animated = { progress: new Animated.Value(0), height: new Animated.Value(0) };
  const reanimated = { progress: makeMutable(0), height: makeMutable(0) };
  subscribeToPhone('keyboard', (height) => {
    const progress = height > 0 ? 1 : 0;
    drawKeyboard(height);
    Object.assign(KeyboardController.state(), { height });
    animated.progress.setValue(progress);
    animated.height.setValue(-height);
    reanimated.progress.set(progress);
    reanimated.height.set(-height);
    const nativeEvent = { height, progress, duration: 0, target: -1 };
    for (const move of MOVES) {
      for (const { workletEventHandler } of handlers) workletEventHandler.listeners[move]?.({ nativeEvent });
    }
  });
  return {
    enabled: true,
    setEnabled: () => {},
    animated,
    reanimated,
    layout: makeMutable<FocusedInputLayoutChangedEvent | null>(null),
    update: async () => {},
    setInputHandlers: () => () => {},
    setKeyboardHandlers(given) {
      const handler = given as unknown as MoveHandler;
      handlers.add(handler);
      return () => handlers.delete(handler);
    },
  };
}

/** In the place of listeners that never hear anything in a browser. */
function addListener(name: string, listener: (event: object) => void) {
  const remove = subscribeToPhone('keyboard', (height) => {
    if (name === (height > 0 ? 'keyboardDidShow' : 'keyboardDidHide')) listener({ height, endCoordinates: { height } });
  });
  return { remove };
}
Object.assign(Keyboard, { addListener, isVisible: () => KeyboardController.state().height > 0 });
Object.assign(KeyboardEvents, { addListener });
Object.assign(WindowDimensionsEvents, {
  addListener(_name: string, listener: (size: ScaledSize) => void) {
    // What came before would otherwise be the size at the start.
    queueMicrotask(() => listener(Dimensions.get('window')));
    return Dimensions.addEventListener('change', ({ window }) => listener(window));
  },
});

export function KeyboardProvider({ children }: { children: ReactNode }) {
  const [keyboard] = useState(playKeyboard);
  return <KeyboardContext.Provider value={keyboard}>{children}</KeyboardContext.Provider>;
}
