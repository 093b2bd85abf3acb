import { renderToStaticMarkup } from 'react-dom/server';
import { Text } from './Text';

test.each([
  [{ role: 'alert' }, 'assertive'],
  [{ role: 'status' }, 'polite'],
  [{ role: 'status', 'aria-live': 'assertive' }, 'assertive'],
  [{ role: 'heading' }, undefined],
] as const)('a text with %j is read out: %s', (props, live) => {
  const markup = renderToStaticMarkup(<Text {...props}>Saved</Text>);
  expect(/aria-live="(\w+)"/.exec(markup)?.[1]).toBe(live);
});
