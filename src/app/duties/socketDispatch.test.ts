/*
 * Checks what a socket frame sets off, and in which order. The chat engine is mocked and the event
 * bus is listened to, and both write into one list, so the order between them shows.
 */
import {
  forgetChatConversation,
  ingestChatReactionEvent,
  ingestChatSocketEvent,
} from '../../chat/conversation/chatEngine';
import { onMatchmakingEvent } from '../../services/matchmakingBus';
import { dispatchSocketEvent } from './socketDispatch';

jest.mock('../../chat/conversation/chatEngine');

/** What the chat engine and the screens were told, in this order. */
let told: unknown[] = [];

beforeAll(() => {
  // push returns the new length, so the comparison gives the engine's boolean result, true.
  jest.mocked(ingestChatSocketEvent).mockImplementation(({ type }) => told.push(['engine', type]) > 0);
  jest.mocked(ingestChatReactionEvent).mockImplementation(({ type }) => told.push(['engine', type]) > 0);
  jest.mocked(forgetChatConversation).mockImplementation((matchId) => void told.push(['forget', matchId]));
  onMatchmakingEvent((event) => told.push(event));
});

// The ids cover text ('42' becomes 42), a number, none at all, and an object, which counts as
// none: nothing is forgotten, yet the event goes out.
test.each([
  {
    frame: { type: 'message', match_id: '42' },
    expected: [['engine', 'message'], { type: 'unread_changed', matchId: 42 }],
  },
  {
    frame: { type: 'message_sent', match_id: 7 },
    expected: [['engine', 'message_sent'], { type: 'unread_changed', matchId: 7 }],
  },
  { frame: { type: 'messages_read' }, expected: [{ type: 'unread_changed' }] },
  { frame: { type: 'message_reaction', match_id: 7 }, expected: [['engine', 'message_reaction']] },
  { frame: { type: 'match_removed', match_id: 7 }, expected: [['forget', 7], { type: 'match_removed', matchId: 7 }] },
  { frame: { type: 'match_removed', match_id: {} }, expected: [{ type: 'match_removed' }] },
  { frame: { type: 'typing', match_id: 7 }, expected: [] },
])('$frame.type of match $frame.match_id', ({ frame, expected }) => {
  told = [];
  dispatchSocketEvent(frame);
  // toEqual passes over undefined members, so an event with matchId undefined equals one without
  // it.
  expect(told).toEqual(expected);
});
