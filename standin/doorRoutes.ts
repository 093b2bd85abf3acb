import type { JsonRecord } from '../src/services/jsonRecord';
import type { DatePhase } from './dateStages';
import { optionalText, textField } from './fields';
import { openRoute, Refusal, type Route } from './http';
import { openThread, writeToMember } from './inboxRoutes';
import { cutSockets, tell } from './live';
import type { Member } from './members';
import { pictureUrl } from './profileViews';
import type { Checks, Fault, World } from './world';

/** The member that a door's call names by id, email or user name. */
function memberOf(world: World, body: JsonRecord): Member {
  const member = world.members.find(({ id, email, username }) => [id, email, username].includes(body.member as never));
  if (!member) throw new Refusal(404, 'There is no such member.');
  return member;
}

/** Account fields that a test may set, such as `{ member, status: 'suspended' }` or `{ member, locked: true }`. */
const ACCOUNT_FIELDS = [
  'status',
  'statusReason',
  'inactive',
  'locked',
  'emailVerified',
  'accountVerified',
  'faceVerified',
  'requiresProfileVerification',
  'profileVerificationPrechecked',
  'recoverySetupCompleted',
  'verification',
] as const satisfies readonly (keyof Member)[];

/** A photo is taken down, and its member is told. */
function rejectPhoto(world: World, member: Member, body: JsonRecord): void {
  const photo = member.photos.find(({ id }) => id === body.photo_id) ?? member.photos[0];
  if (!photo) throw new Refusal(404, 'There is no such photo.');
  member.photos = member.photos.filter((one) => one !== photo);
  const notice = { notification_id: `photo-${photo.id}`, photo_id: photo.id, url: pictureUrl(world, photo.picture) };
  tell(world, member.id, { type: 'photo_rejected', ...notice, below_minimum: member.photos.length === 0 });
}

/** Doors for tests: what a real service does by itself, at a time that a test can't wait for. */
export const doorRoutes: readonly Route[] = [
  /** The next calls of a path fail, wait or break off. */
  openRoute('POST', '/standin/faults', ({ world, body }) => {
    world.faults.push({ times: 1, ...body } as Fault);
    return undefined;
  }),
  openRoute('POST', '/standin/tokens/expire', ({ world, body }) => {
    world.tokens.expireAll(memberOf(world, body).id);
    return undefined;
  }),
  openRoute('POST', '/standin/tokens/revoke', ({ world, body }) => {
    world.tokens.revokeAll(memberOf(world, body).id);
    return undefined;
  }),
  openRoute('POST', '/standin/account', ({ world, body }) => {
    const member = memberOf(world, body);
    const changes = ACCOUNT_FIELDS.filter((name) => name in body).map((name) => [name, body[name]]);
    Object.assign(member, Object.fromEntries(changes));
    if (member.inactive || member.locked || member.status !== 'active') cutSockets(world, member.id);
    return undefined;
  }),
  /** The code of the next mails, or trouble with delivering them: `{ member, code, delivery: 'bounced' }`. */
  openRoute('POST', '/standin/mail', ({ world, body }) => {
    const { mail } = memberOf(world, body);
    mail.code = optionalText(body, 'code') ?? mail.code;
    mail.delivery = optionalText(body, 'delivery') ?? mail.delivery;
    mail.deliveryId = world.nextId();
    return undefined;
  }),
  /** How checks of selfies and photos end: `{ selfie: 'held' }` keeps them going, 'approved' then ends them. */
  openRoute('POST', '/standin/checks', ({ world, body }) => {
    Object.assign(world.checks, body as Partial<Checks>);
    return undefined;
  }),
  openRoute('POST', '/standin/photos/reject', ({ world, body }) => {
    rejectPhoto(world, memberOf(world, body), body);
    return undefined;
  }),
  /** Any frame, as it stands: `{ member, frame: { type: 'match' } }`. */
  openRoute('POST', '/standin/frames', ({ world, body }) => {
    tell(world, memberOf(world, body).id, body.frame as { type: string });
    return undefined;
  }),
  openRoute('POST', '/standin/sockets/cut', ({ world, body }) => {
    cutSockets(world, 'member' in body ? memberOf(world, body).id : undefined);
    return undefined;
  }),
  /** A date moves on, as it does with time: `{ date: 10071, phase: 'today' }`. */
  openRoute('POST', '/standin/dates', ({ world, body }) => {
    const date = world.dates?.dates.find(({ id }) => id === body.date);
    if (!date) throw new Refusal(404, 'There is no such date.');
    date.phase = textField(body, 'phase') as DatePhase;
    return undefined;
  }),
  /** The service writes to a member's inbox. */
  openRoute('POST', '/standin/inbox', ({ world, body }) => {
    const owner = memberOf(world, body).id;
    const subject = optionalText(body, 'subject') ?? 'A note from Livoza';
    const known = world.threads.find((thread) => thread.owner === owner && thread.subject === subject);
    writeToMember(world, known ?? openThread(world, { owner, subject }), textField(body, 'body'));
    return undefined;
  }),
];
