import { renderToStaticMarkup } from 'react-dom/server';
import { TextInput } from './TextInput';

jest.mock('react-native-web/dist/exports/TextInput', () => ({
  __esModule: true,
  default: ({ accessibilityHint }: { accessibilityHint?: string }) => accessibilityHint ?? 'nothing',
}));

test.each([
  { value: '', hint: 'nothing' },
  { value: 'Rudo', hint: 'First name' },
])('after the text "$value", a phone reads $hint', ({ value, hint }) => {
  expect(renderToStaticMarkup(<TextInput aria-label="First name" value={value} />)).toBe(hint);
});
