import { renderToStaticMarkup } from 'react-dom/server';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import { useRoom } from './useRoom';

// The phone's own form; a plain import gives the browser's.
jest.mock('../device/windowHeight', () => jest.requireActual('../device/windowHeight.ts'));
// None is open. What is drawn only once, as here, can't ask the phone for it.
jest.mock('./useKeyboardVisible', () => ({ useKeyboardVisible: () => false }));

const Room = () => useRoom();

test.each([
  { name: 'a common phone, whose buttons count once', height: 720, bars: { top: 24, bottom: 48 }, room: 'full' },
  { name: 'a low one, with gestures in place of buttons', height: 640, bars: { top: 24, bottom: 0 }, room: 'short' },
])('$name', ({ height, bars, room }) => {
  const metrics = { frame: { x: 0, y: 0, width: 360, height }, insets: { left: 0, right: 0, ...bars } };
  const drawn = renderToStaticMarkup(
    <SafeAreaProvider initialMetrics={metrics}>
      <Room />
    </SafeAreaProvider>,
  );
  expect(drawn).toContain(room);
});
