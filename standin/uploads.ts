/*
 * Hands out signed addresses for files, takes in what is sent there and serves pictures back.
 * Opening an upload puts a record without a picture into world.uploads; the PUT route stores the
 * bytes in world.pictures and writes their name on the record. Only after that does
 * uploadedPicture give out the name, so the order is open, send, then use. The media route looks
 * among the sent pictures first and then among the drawn files on disk.
 */
import { randomBytes } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { idOf } from './fields';
import { type FormFile, requirePictureType } from './forms';
import { openRoute, Refusal, Reply, type Route } from './http';
import type { Member } from './members';
import type { Upload, World } from './world';

/** Pictures: those that are drawn for the seeds, and those that members send to a signed address. */

const DRAWN = join(__dirname, 'photos');

/** A picture never changes under its address. */
export const pictureReply = ({ mimeType, bytes }: FormFile): Reply =>
  new Reply(200, bytes, { 'content-type': mimeType, 'cache-control': 'public, max-age=31536000, immutable' });

export function keepPicture(world: World, file: FormFile): string {
  // The shared count keeps names apart: an id of 10001 gives "sent-10001", and no later picture
  // can replace it.
  const name = `sent-${world.nextId()}`;
  world.pictures.set(name, file);
  return name;
}

export function openUpload(world: World, member: Member, kind: 'photo' | 'chat', mimeType: string) {
  requirePictureType(mimeType);
  return openFileUpload(world, member, { kind, mimeType });
}

export function openFileUpload(
  world: World,
  member: Member,
  file: Pick<Upload, 'kind' | 'mimeType' | 'fileName'>,
): { upload_id: number; upload_url: string } {
  const signature = randomBytes(16).toString('hex');
  // The null picture marks an upload whose file hasn't arrived; both the PUT route and
  // uploadedPicture decide by it.
  const upload: Upload = { id: world.nextId(), owner: member.id, signature, picture: null, ...file };
  world.uploads.push(upload);
  return { upload_id: upload.id, upload_url: `${world.origin}/uploads/${upload.id}?signature=${signature}` };
}

/**
 * Someone else's upload, or one of another kind, looks the same to the caller as an unknown id.
 */
const findUpload = (world: World, member: Member, kind: Upload['kind'], id: number): Upload | undefined =>
  world.uploads.find((upload) => upload.id === id && upload.owner === member.id && upload.kind === kind);

/** The picture that arrived. The upload stays: an app that missed the answer asks again. */
export function uploadedPicture(world: World, member: Member, kind: Upload['kind'], id: number): string {
  const upload = findUpload(world, member, kind, id);
  const isPhoto = kind === 'photo';
  if (!upload) throw new Refusal(404, isPhoto ? 'Photo upload not found' : 'Image upload session not found');
  if (!upload.picture) throw new Refusal(409, isPhoto ? 'Photo still uploading' : 'Upload not found in storage yet');
  return upload.picture;
}

export function discardUpload(world: World, member: Member, kind: Upload['kind'], id: number): undefined {
  const upload = findUpload(world, member, kind, id);
  if (!upload) throw new Refusal(404, 'Upload not found');
  // Only the record goes, after which its signed address answers 403. A picture that had already
  // arrived stays in world.pictures.
  world.uploads.splice(world.uploads.indexOf(upload), 1);
}

export const uploadRoutes: readonly Route[] = [
  openRoute('PUT', '/uploads/:id', ({ world, params, query, headers, raw }) => {
    const upload = world.uploads.find(({ id }) => id === idOf(params.id));
    // An unknown id and a wrong signature get the same answer.
    if (!upload || upload.signature !== query.get('signature')) throw new Refusal(403, 'Invalid signature');
    // One file per upload: a second one would change the name that uploadedPicture may already
    // have given out.
    if (upload.picture) throw new Refusal(409, 'The resource already exists');
    upload.picture = keepPicture(world, { mimeType: headers['content-type'] ?? upload.mimeType, bytes: raw });
    return {};
  }),
  openRoute('GET', '/media/:picture/:file', async ({ world, params }) => {
    const sent = world.pictures.get(params.picture ?? '');
    if (sent) return pictureReply(sent);
    const { picture, file } = params;
    // Neither pattern lets a slash or a dot into the picture's name, so the joined path stays
    // inside DRAWN.
    const isDrawn = /^[a-z0-9-]+$/.test(picture ?? '') && /^(feed|full|thumb)\.jpg$/.test(file ?? '');
    // Small pictures are drawn once; the feed shows the full one.
    const size = file === 'thumb.jpg' ? 'thumb' : 'full';
    // A request for "anna/feed.jpg" reads "anna-full.jpg". A file that can't be read becomes null
    // and so a 404.
    const bytes = isDrawn ? await readFile(join(DRAWN, `${picture}-${size}.jpg`)).catch(() => null) : null;
    if (!bytes) throw new Refusal(404, 'Not Found');
    return pictureReply({ mimeType: 'image/jpeg', bytes });
  }),
];
