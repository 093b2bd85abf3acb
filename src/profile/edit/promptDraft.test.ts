import { act, createElement } from 'react';
import { createRoot } from 'react-dom/client';
import { keyValueStore } from '../../device/keyValueStore';
import { settle } from '../../device/scriptedSettle';
import { makeSession } from '../../services/requests/scriptedService';
import { saveSession } from '../../services/session/sessionStore';
import { usePromptWriting, withPrompt } from './promptDraft';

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

let [writing, write]: Partial<ReturnType<typeof usePromptWriting>> = [];
function Editor() {
  [writing, write] = usePromptWriting();
  return null;
}

test('what an earlier version kept is there; a prompt that is only opened is not kept', async () => {
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true });
  await saveSession(makeSession('rudo'));
  const entry = 'livoza_prompt_writing_v1:rudo';
  const kept = { rewrites: 'Totem', question: null, answer: 'Shum' };
  await keyValueStore.setItem(entry, JSON.stringify(kept));
  const root = createRoot(document.createElement('div'));
  await act(async () => {
    root.render(createElement(Editor));
    await settle();
  });
  expect(writing).toEqual(kept);

  const step = (next: typeof writing = null) =>
    act(async () => {
      write?.(next);
      await settle();
    });
  await step();
  const opened = { rewrites: 'Totem', question: 'Totem', answer: 'Shumba' };
  await step(opened);
  expect([writing, await keyValueStore.getItem(entry)]).toEqual([opened, null]);
  const changed = { ...opened, answer: 'Moyo' };
  await step(changed);
  expect(await keyValueStore.getItem(entry)).toBe(JSON.stringify(changed));
  await act(async () => root.unmount());
});
