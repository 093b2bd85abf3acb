/*
 * Tests how prompts, birthday and height from the service are combined with those on the phone.
 * The central case is the service's placeholder prompt, which must not push out a real answer
 * while onboarding is unfinished.
 */
import type { PromptAnswer } from '../services/profileRecords';
import {
  SERVER_DEFAULT_PROMPT_ANSWER as ANSWER,
  isServerDefaultPrompt,
  mergeRemoteDob,
  mergeRemoteHeightCm,
  SERVER_DEFAULT_PROMPT_QUESTION as QUESTION,
  resolveRestoredPrompts,
} from './serverPrompts';

const placeholder = { question: QUESTION, answer: ANSWER };
const a = { question: 'My totem is…', answer: 'Shumba' };
/**
 * Shares the placeholder's question but has an answer of its own, so it has to count as real.
 */
const b = { question: QUESTION, answer: 'I sing' };

// Surrounding white space is ignored, but capitals or a single ellipsis character in place of
// three dots make a different text.
test.each([
  [{ question: ` ${QUESTION} `, answer: `${ANSWER}\n` }, true],
  [{ question: QUESTION, answer: ANSWER.toUpperCase() }, false],
  [{ question: QUESTION.replace('...', '…'), answer: ANSWER }, false],
  [{ question: QUESTION }, false],
  [null, false],
])('%j is the placeholder: %p', (prompt, expected) => {
  expect(isServerDefaultPrompt(prompt)).toBe(expected);
});

test.each<
  [
    string,
    completed: boolean,
    remote: PromptAnswer[] | null,
    local: PromptAnswer[] | null,
    restored: PromptAnswer[] | null,
  ]
>([
  ['the placeholder never replaces an answer', false, [placeholder], [a], [a]],
  ['an answer beside the placeholder counts', false, [placeholder, b], [a], [b]],
  ['an empty list clears nothing', false, [], [placeholder, a], [a]],
  ['an empty list starts an empty one', false, [], null, []],
  ['no list anywhere', false, null, null, null],
  ['no list of the service', false, null, [placeholder, a], [a]],
  ['a finished profile takes the list as it is', true, [placeholder], [a], [placeholder]],
  ['a finished profile keeps its own', true, [], [a], [a]],
  ['a finished profile without any', true, [], null, null],
])('restored prompts: %s', (_, hasCompletedOnboarding, remote, localPrompts, restored) => {
  // The flag keeps "no list sent" apart from "an empty list sent", as both arrive as an empty
  // array. With nothing stored, the first restores null and the second an empty list.
  const prompts = { remotePrompts: remote ?? [], remoteHasPromptList: remote !== null, localPrompts };
  expect(resolveRestoredPrompts({ ...prompts, hasCompletedOnboarding })).toEqual(restored);
});

test('a birthday and a height of the service replace the stored ones when they say something', () => {
  expect(['  ', null, undefined, '1990-01-01'].map((remote) => mergeRemoteDob('1991-01-01', remote))).toEqual([
    '1991-01-01',
    '1991-01-01',
    '1991-01-01',
    '1990-01-01',
  ]);
  // Only a positive number replaces the stored height. 250 gets through although it is above the
  // allowed range, so the merge itself doesn't check that range.
  expect([0, -5, Number.NaN, '180', 250].map((remote) => mergeRemoteHeightCm(170, remote))).toEqual([
    170, 170, 170, 170, 250,
  ]);
});
