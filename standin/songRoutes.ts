/*
 * Serves a member's profile song, from the uploaded sound file through its analysis to the saved
 * song that others hear. An upload is finalized, polled until its facts are ready, and then named
 * in a PUT that makes it the pending song. Nothing runs on a timer: states follow from the clock
 * and world.checks.song at the moment of a request, and ownSongs moves a pending song to live
 * while reading it. Sounds come from world.pictures or are made from a tune number.
 */
import { idOf, numberField, optionalNumber, optionalText, textField } from './fields';
import { memberRoute, openRoute, Refusal, Reply, type Route } from './http';
import type { Member, SavedSong } from './members';
import { makeSong, readSong, type SongFacts } from './sounds';
import { openFileUpload } from './uploads';
import type { Upload, World } from './world';

const CLIP_MS = 60_000;
const MAX_BYTES = 20 * 1024 * 1024;
/**
 * Counted from arrivedAt, while the next two are both counted from savedAt. REVIEW_MS includes the
 * cutting, so a song waits for review from 1200 to 4000 ms after it was saved.
 */
const ANALYSIS_MS = 1500;
const CUTTING_MS = 1200;
const REVIEW_MS = 4000;

interface ReadUpload {
  upload: Upload;
  facts: SongFacts;
}

/** Reading a file once is enough, however often the app asks. */
const readFiles = new WeakMap<Buffer, SongFacts>();

function factsOf(file: Buffer): SongFacts {
  const known = readFiles.get(file) ?? readSong(file);
  readFiles.set(file, known);
  return known;
}

function findUpload(world: World, member: Member, id: number): Upload {
  const upload = world.uploads.find((one) => one.id === id && one.owner === member.id && one.kind === 'song');
  if (!upload) throw new Refusal(404, 'Song upload not found');
  return upload;
}

function readUpload(world: World, upload: Upload): ReadUpload {
  const file = upload.picture && world.pictures.get(upload.picture);
  if (!file) throw new Refusal(409, 'Song still uploading');
  return { upload, facts: factsOf(file.bytes) };
}

function uploadReply(world: World, member: Member, id: number) {
  const { upload, facts } = readUpload(world, findUpload(world, member, id));
  // A check set to 'unread' keeps the upload analysing however long it waits, while 'unreadable'
  // fails it only after the wait.
  const isRead = world.checks.song !== 'unread' && Date.now() - (upload.arrivedAt ?? 0) >= ANALYSIS_MS;
  if (!isRead) return { upload_id: id, status: 'analysing' };
  if (world.checks.song === 'unreadable') return { upload_id: id, status: 'failed', error_message: null };
  // Turns the position of the first loudest bar into a share of the song, then into whole seconds
  // that leave room for a full clip. With 240 bars and 180000 ms, bar 120 gives 0.5 and a start of
  // 90000; bar 200 gives 150000, which latestStart cuts to 120000.
  const loudest = facts.waveform.indexOf(Math.max(...facts.waveform)) / facts.waveform.length;
  const latestStart = Math.max(0, facts.durationMs - CLIP_MS);
  return {
    upload_id: id,
    status: 'ready',
    error_message: null,
    duration_ms: facts.durationMs,
    waveform: facts.waveform,
    suggested_start_ms: Math.min(latestStart, Math.round((loudest * facts.durationMs) / 1000) * 1000),
    preview_url: `${world.origin}/songs/${upload.picture}`,
  };
}

function songRecord(world: World, song: SavedSong, status: string) {
  const upload = world.uploads.find(({ id }) => id === song.upload);
  // A deleted upload leaves no facts to read, so the song then counts as a full clip.
  const length = upload ? readUpload(world, upload).facts.durationMs : CLIP_MS;
  return {
    id: song.id,
    url: status === 'processing' ? null : `${world.origin}/songs/${upload?.picture}`,
    title: song.title,
    artist: null,
    start_ms: song.startMs,
    duration_ms: Math.min(CLIP_MS, length),
    status,
    review_message: status === 'rejected' ? 'Please choose a song without a recorded speech in it.' : null,
    upload_id: song.upload,
  };
}

function pendingStatus(world: World, song: SavedSong): string {
  // The cutting comes first whatever the check says, so even a song to be rejected is 'processing'
  // below 1200 ms. Without a special check it is 'pending_review' at 2000 ms and 'live' at 4000.
  const age = Date.now() - song.savedAt;
  if (age < CUTTING_MS) return 'processing';
  if (world.checks.song === 'rejected') return 'rejected';
  return world.checks.song === 'held' || age < REVIEW_MS ? 'pending_review' : 'live';
}

function ownSongs(world: World, member: Member) {
  const { songs } = member;
  const pending = songs.pending && { song: songs.pending, status: pendingStatus(world, songs.pending) };
  if (pending?.status === 'live') {
    songs.live = pending.song;
    songs.pending = null;
  }
  return {
    can_add: songs.blockedMessage === null,
    blocked_message: songs.blockedMessage,
    song: songs.live && songRecord(world, songs.live, 'live'),
    pending_song: songs.pending && pending ? songRecord(world, songs.pending, pending.status) : null,
  };
}

/** The song of a profile, as others get it. */
export function publicSong(world: World, member: Member) {
  if (member.songs.tune !== null) {
    return {
      id: `tune-${member.songs.tune}`,
      url: `${world.origin}/songs/tune-${member.songs.tune}`,
      duration_ms: 24_000,
    };
  }
  // Goes through ownSongs so that a pending song whose time has come goes live for visitors too,
  // even if its owner never asks. Songs still pending are left out.
  const { song } = ownSongs(world, member);
  return song && { id: song.id, url: song.url, duration_ms: song.duration_ms };
}

const tunes = new Map<string, Buffer>();

function soundFile(world: World, name: string): { bytes: Buffer; mimeType: string } {
  const sent = world.pictures.get(name);
  if (sent) return sent;
  const tune = /^tune-(\d+)$/.exec(name)?.[1];
  if (!tune) throw new Refusal(404, 'Not Found');
  // The 24 seconds match the duration_ms that publicSong gives for a tune.
  const bytes = tunes.get(name) ?? makeSong(Number(tune), 24);
  tunes.set(name, bytes);
  return { bytes, mimeType: 'audio/wav' };
}

/** Players ask for the part that they need. */
function partReply({ bytes, mimeType }: { bytes: Buffer; mimeType: string }, range: string | undefined): Reply {
  const headers = { 'content-type': mimeType, 'accept-ranges': 'bytes', 'cache-control': 'public, max-age=86400' };
  // Only a single range with a start counts; a form such as bytes=-500 gets the whole file with
  // 200.
  const wanted = /^bytes=(\d+)-(\d*)$/.exec(range ?? '');
  if (!wanted) return new Reply(200, bytes, headers);
  const from = Number(wanted[1]);
  // The end of a range is inclusive and is cut to the last byte: for a file of 1000 bytes,
  // bytes=900-2000 gives 900 to 999, and subarray then needs 1000.
  const to = Math.min(bytes.length - 1, wanted[2] ? Number(wanted[2]) : bytes.length - 1);
  return new Reply(206, bytes.subarray(from, to + 1), {
    ...headers,
    'content-range': `bytes ${from}-${to}/${bytes.length}`,
  });
}

export const songRoutes: readonly Route[] = [
  openRoute('GET', '/songs/:name', ({ world, params, headers }) =>
    partReply(soundFile(world, params.name ?? ''), headers.range),
  ),
  memberRoute('GET', '/profiles/me/song', ({ world, member }) => ownSongs(world, member)),
  memberRoute('PUT', '/profiles/me/song', ({ world, member, body }) => {
    const { upload } = readUpload(world, findUpload(world, member, numberField(body, 'upload_id')));
    const title = (upload.fileName ?? '').replace(/\.[^.]+$/, '');
    const startMs = numberField(body, 'start_ms');
    member.songs.pending = { id: world.nextId(), upload: upload.id, title, startMs, savedAt: Date.now() };
    return ownSongs(world, member);
  }),
  memberRoute('DELETE', '/profiles/me/song', ({ world, member }) => {
    member.songs.live = null;
    return ownSongs(world, member);
  }),
  memberRoute('DELETE', '/profiles/me/song/pending', ({ world, member }) => {
    member.songs.pending = null;
    return ownSongs(world, member);
  }),
  memberRoute('POST', '/profiles/me/song/uploads', ({ world, member, body }) => {
    const { blockedMessage } = member.songs;
    if (blockedMessage) throw new Refusal(403, blockedMessage);
    if ((optionalNumber(body, 'size_bytes') ?? 0) > MAX_BYTES) throw new Refusal(413, 'That file is too big.');
    const mimeType = textField(body, 'mime_type');
    return openFileUpload(world, member, { kind: 'song', mimeType, fileName: optionalText(body, 'file_name') });
  }),
  memberRoute('POST', '/profiles/me/song/uploads/:id/finalize', ({ world, member, params }) => {
    const id = idOf(params.id);
    const upload = findUpload(world, member, id);
    // Called only for its 409: the time of arrival must not be set before the bytes are there.
    readUpload(world, upload);
    // A repeated finalize keeps the first time, so the analysis does not start over.
    upload.arrivedAt ??= Date.now();
    return uploadReply(world, member, id);
  }),
  memberRoute('GET', '/profiles/me/song/uploads/:id', ({ world, member, params }) =>
    uploadReply(world, member, idOf(params.id)),
  ),
  memberRoute('DELETE', '/profiles/me/song/uploads/:id', ({ world, member, params }) => {
    const upload = findUpload(world, member, idOf(params.id));
    world.uploads.splice(world.uploads.indexOf(upload), 1);
    return undefined;
  }),
];
