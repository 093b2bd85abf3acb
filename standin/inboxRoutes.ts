import type { JsonRecord } from '../src/services/jsonRecord';
import { idOf, optionalText, textField } from './fields';
import { formFile } from './forms';
import { memberRoute, Refusal, type Route } from './http';
import { tell } from './live';
import type { Member } from './members';
import { pictureUrl } from './profileViews';
import { keepPicture } from './uploads';
import { type Thread, type ThreadMessage, timeNow, type World } from './world';

const PREVIEW_LENGTH = 120;

function threadSummary(thread: Thread) {
  const last = thread.messages.at(-1);
  return {
    id: thread.id,
    subject: thread.subject,
    category: thread.category,
    status: thread.closed ? 'closed' : 'open',
    user_reply_enabled: thread.repliesAllowed,
    user_unread_count: thread.unread,
    admin_unread_count: last?.fromMember ? 1 : 0,
    last_message_preview: last ? last.body.slice(0, PREVIEW_LENGTH) || 'Photo' : null,
    last_message_at: last?.at ?? null,
    created_at: thread.messages[0]?.at ?? null,
  };
}

const threadReply = (world: World, thread: Thread, member: Member) => ({
  ...threadSummary(thread),
  messages: thread.messages.map(({ id, fromMember, body, attachment, at }) => ({
    id,
    thread_id: thread.id,
    sender_type: fromMember ? 'user' : 'admin',
    sender_user_id: fromMember ? member.id : null,
    sender_name: fromMember ? member.profile.name : 'Livoza',
    body,
    attachment_url: attachment && pictureUrl(world, attachment),
    attachment_mime_type: attachment && (world.pictures.get(attachment)?.mimeType ?? 'image/jpeg'),
    created_at: at,
  })),
  actions: thread.actions,
});

export function openThread(
  world: World,
  given: Pick<Thread, 'owner' | 'subject'> & Partial<Omit<Thread, 'id'>>,
): Thread {
  const thread: Thread = {
    id: world.nextId(),
    category: 'support',
    closed: false,
    repliesAllowed: true,
    unread: 0,
    messages: [],
    actions: [],
    ...given,
  };
  world.threads.push(thread);
  return thread;
}

/** The service writes to a member, who hears of it at once. */
export function writeToMember(world: World, thread: Thread, body: string): void {
  thread.messages.push({ id: world.nextId(), fromMember: false, body, attachment: null, at: timeNow() });
  thread.unread += 1;
  tell(world, thread.owner, { type: 'communication', thread_id: thread.id });
}

/** What the member writes: a text, a photo that was sent before, or both. */
function readMessage(world: World, body: JsonRecord): ThreadMessage {
  const text = optionalText(body, 'body') ?? '';
  const attachment = optionalText(body, 'attachment_path');
  if (attachment && !world.pictures.has(attachment)) throw new Refusal(422, 'This photo is no longer available.');
  if (!text && !attachment) textField(body, 'body');
  return { id: world.nextId(), fromMember: true, body: text, attachment, at: timeNow() };
}

function requireThread(world: World, member: Member, id: number): Thread {
  const thread = world.threads.find((candidate) => candidate.id === id && candidate.owner === member.id);
  if (!thread) throw new Refusal(404, 'Message not found');
  return thread;
}

export const inboxRoutes: readonly Route[] = [
  memberRoute('GET', '/communications/threads', ({ world, member }) =>
    world.threads
      .filter(({ owner }) => owner === member.id)
      .map(threadSummary)
      .sort((one, other) => String(other.last_message_at).localeCompare(String(one.last_message_at))),
  ),
  memberRoute('GET', '/communications/threads/:id', ({ world, member, params }) =>
    threadReply(world, requireThread(world, member, idOf(params.id)), member),
  ),
  memberRoute('POST', '/communications/threads/:id/read', ({ world, member, params }) => {
    const thread = requireThread(world, member, idOf(params.id));
    thread.unread = 0;
    tell(world, member.id, { type: 'communications_changed' });
    return { user_unread_count: 0 };
  }),
  memberRoute('POST', '/communications/threads/:id/reply', ({ world, member, params, body }) => {
    const thread = requireThread(world, member, idOf(params.id));
    if (thread.closed) throw new Refusal(409, 'This thread is closed.');
    if (!thread.repliesAllowed) throw new Refusal(403, 'This broadcast does not accept replies.');
    thread.messages.push(readMessage(world, body));
    return threadReply(world, thread, member);
  }),
  memberRoute('POST', '/communications/support', ({ world, member, body }) => {
    const message = readMessage(world, body);
    const thread = openThread(world, { owner: member.id, subject: textField(body, 'subject'), messages: [message] });
    return threadReply(world, thread, member);
  }),
  memberRoute('POST', '/communications/attachments', ({ world, headers, raw }) => {
    const file = formFile(headers, raw);
    return { attachment_path: keepPicture(world, file), mime_type: file.mimeType };
  }),
  memberRoute('POST', '/communications/attachments/cancel', ({ world, body }) => {
    world.pictures.delete(textField(body, 'attachment_path'));
    return undefined;
  }),
];
