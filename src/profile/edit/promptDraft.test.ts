import { withPrompt } from './promptDraft';

const OLD = [
  { question: 'Totem', answer: 'Shumba' },
  { question: 'Sundays', answer: 'Slow' },
];

test.each([
  { name: 'a new one comes last', asked: 'Food', rewrites: null, is: ['Totem', 'Sundays', 'Food'] },
  { name: 'a rewritten one keeps its place', asked: 'Food', rewrites: 'Totem', is: ['Food', 'Sundays'] },
  { name: 'another phone answered the question', asked: 'Totem', rewrites: null, is: ['Totem', 'Sundays'] },
  { name: 'it did so while another one is rewritten', asked: 'Totem', rewrites: 'Sundays', is: ['Totem'] },
])('a written prompt: $name', ({ asked, rewrites, is }) => {
  const prompts = withPrompt(OLD, { question: asked, answer: 'New' }, rewrites);
  expect(prompts.map(({ question }) => question)).toEqual(is);
  expect(prompts).toContainEqual({ question: asked, answer: 'New' });
});
