/*
 * Times the chat's message code and prints the mean milliseconds of a call. For a list of 200 and
 * then of 2000 messages, `run` fills a conversation, feeds it new socket events, and hands the
 * list held afterwards to merging, sorting and deduplication. The session is saved and the store
 * cleared once, before the first list.
 */
import { ingestChatSocketEvent } from '../src/chat/chatEngine';
import { beginChatWork, changeChatMessages, getHeldMessages } from '../src/chat/conversations';
import { saveSession } from '../src/services/sessionStore';
import { makeSession, makeToken } from '../src/services/scriptedService';
import { clearAllMessages, getHiddenMessageIds } from '../src/chat/messagesStore';
import { mergeChatMessages } from '../src/chat/socketMessage';
import { dedupeMessagesForRender, sortedList } from '../src/chat/messageRules';
const at = (id: number) => new Date(Date.UTC(2026, 2, 1) + id * 1000).toISOString();
const t = (name: string, f: () => void) => { const s = performance.now(); for (let i=0;i<200;i++) f(); console.log(name, ((performance.now()-s)/200).toFixed(3)); };
export async function run() {
  await saveSession(makeSession('rudo', makeToken(3600, '1')));
  clearAllMessages();
  for (const n of [200, 2000]) {
    const work = beginChatWork(n)!;
    changeChatMessages(work, () => Array.from({ length: n }, (_, i) => ({ id: i + 1, client_id: i%2? `local-${n}-${i}-abc`: null, sender: i%2?'me':'them', body: 'x', message_type: 'text', media_width: null, media_height: null, delivered_at: null, read_at: null, created_at: at(i + 1) }) as never));
    // Starts at the highest id in the list, so each event brings a message with an id and a time
    // of its own.
    let id = n;
    t(`ingest ${n}`, () => { id += 1; ingestChatSocketEvent({ type: 'message', match_id: n, message_id: id, body: 'x', from: 2, created_at: at(id) }); });
    const list = getHeldMessages(n)!;
    t('merge', () => mergeChatMessages(list, [{ ...list[5]!, id: 999999 }]));
    t('sort', () => sortedList(list));
    t('dedupe', () => dedupeMessagesForRender(list));
    t('hidden', () => getHiddenMessageIds(n));
  }
}
