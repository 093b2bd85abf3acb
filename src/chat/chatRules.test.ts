import { keyValueStore } from '../device/keyValueStore';
import { makeSession, playService, reply } from '../services/requests/scriptedService';
import { getCurrentAuthSessionScope } from '../services/session/authScope';
import { clearSession, saveSession } from '../services/session/sessionStore';
import { createChatDraft, loadChatDraft, moveChatDrafts, saveChatDraft } from './chatDrafts';
import { readChatPerson } from './chatRouteParams';
import { frameLimits, imageFrame } from './messages/imageFrame';
import { isSingleEmoji } from './messages/singleEmoji';
import { loadOpeners } from './openers';

test.each([
  ['a face', '\u{1F602}', true],
  ['a hand with a skin tone', '\u{1F44D}\u{1F3FD}', true],
  ['a family, joined', '\u{1F468}\u200D\u{1F469}\u200D\u{1F467}', true],
  ['a heart as a picture', '\u2764\uFE0F', true],
  ['a heart as a letter', '\u2764', false],
  ['two faces', '\u{1F602}\u{1F602}', false],
  ['a flag', '\u{1F1FF}\u{1F1FC}', false],
  ['a digit', '7', false],
  ['blanks', '  ', false],
])('a single emoji: %s', (_name, text, expected) => {
  expect(isSingleEmoji(` ${text} `)).toBe(expected);
});

test.each([
  ['upright', 1080, 1440, 225, 300],
  ['lying', 1440, 1080, 228, 171],
  ['a tower', 500, 2000, 96, 300],
  ['without a size', null, null, 220, 236],
  ['with a damaged size', -5, 0, 220, 236],
])('the frame of a photo: %s', (_name, width, height, frameWidth, frameHeight) => {
  const limits = frameLimits({ width: 390, height: 844 });
  expect(imageFrame({ width, height }, limits)).toEqual({ width: frameWidth, height: frameHeight });
});

test('what a route hands over is read with care', () => {
  const { name } = readChatPerson(5, { name: ' Tom &amp;amp; O&#39;Neil ' });
  expect(name).toBe("Tom & O'Neil");
});

describe('a draft', () => {
  const KEY = 'livoza_chat_draft:5';
  const HOUR = 3_600_000;
  beforeEach(() => keyValueStore.removeItem(KEY));

  test.each([
    ['of yesterday', { body: ' so\n', updatedAt: Date.now() - 47 * HOUR }, ' so\n', true],
    ['too old', { body: 'so', updatedAt: Date.now() - 49 * HOUR }, '', false],
    ['without a time', { body: 'so', updatedAt: 'now' }, '', false],
  ])('%s', async (_name, stored, text, isKept) => {
    await keyValueStore.setItem(KEY, JSON.stringify(stored));
    expect(await loadChatDraft(5)).toBe(text);
    expect((await keyValueStore.getItem(KEY)) !== null).toBe(isKept);
  });

  test('a chat that closes before its draft has come leaves it alone; what was typed meanwhile stands', async () => {
    await saveChatDraft(5, 'Half a sentence');
    createChatDraft(5).save();
    expect(await loadChatDraft(5)).toBe('Half a sentence');
    const draft = createChatDraft(5);
    draft.change('Faster');
    expect(await draft.load()).toBe('Faster');
    draft.change(' ');
    draft.save();
    expect(await loadChatDraft(5)).toBe('');
  });

  test('a chat that closes behind a sign-out writes nothing any more', async () => {
    await saveSession(makeSession('rudo'));
    const draft = createChatDraft(5);
    await draft.load();
    draft.change('For your eyes only');
    await clearSession();
    draft.save();
    expect(await loadChatDraft(5)).toBe('');
  });

  test('a draft waits for its writer, also under a new address, and nobody else on the phone sees it', async () => {
    const signInAs = async (name: string) => {
      await clearSession();
      await saveSession(makeSession(name));
    };
    await signInAs('rudo');
    await saveChatDraft(5, 'Almost done');
    const writer = getCurrentAuthSessionScope()?.accountKey ?? '';
    await signInAs('tariro');
    const other = createChatDraft(5);
    expect(await other.load()).toBe('');
    other.save();
    await moveChatDrafts(writer, getCurrentAuthSessionScope()?.accountKey ?? '');
    expect(await loadChatDraft(5)).toBe('Almost done');
  });
});

test('of two members who share a phone and have met, each is offered words about the other', async () => {
  const about = (text: string) => {
    playService(() => reply(200, { openers: [{ id: 1, text, tone: 'curious' }] }));
    return loadOpeners(5);
  };
  await saveSession(makeSession('rudo'));
  playService(() => reply(500));
  expect(await loadOpeners(5)).toEqual([]);
  expect(await about('What does Farai bake?')).toMatchObject([{ text: 'What does Farai bake?' }]);
  expect(await about('Again?')).toMatchObject([{ text: 'What does Farai bake?' }]);
  await clearSession();
  await saveSession(makeSession('farai'));
  expect(await about('Where does Rudo hike?')).toMatchObject([{ text: 'Where does Rudo hike?' }]);
  jest.restoreAllMocks();
});
