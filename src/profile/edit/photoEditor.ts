import { createStore, type StoreApi } from 'zustand/vanilla';
import type { PickedAsset } from '../../device/photoLibraryTypes';
import { getProfilePhotoQueueSnapshot } from '../../media/photoQueueNews';
import type { ProfilePhotoQueueItem } from '../../media/photoReferences';
import type { ProfilePhotoRecord } from '../../services/api/photoApi';
import { getProfileStatusBundleSnapshot, type ProfileStatusBundle } from '../../services/api/statusBundle';
import type { OwnPhotoList } from '../ownPhotoList';

const CHECK_EVERY_MS = 3_000;
const MOST_CHECKS = 20;

interface PhotoEditorState {
  queue: readonly ProfilePhotoQueueItem[];
  /** What the service says of the hosted photos. */
  records: readonly ProfilePhotoRecord[];
  /** The photos can't be changed while a selfie waits to be compared with them. */
  isLocked: boolean;
  replacement: { url: string; phase: 'uploading' | 'checking' } | null;
  /** Picked, and still to be cropped: new photos, or one for the place of a hosted photo. */
  crops: { assets: readonly PickedAsset[]; replaces: ProfilePhotoRecord | null } | null;
}

export interface PhotoEditor {
  state: StoreApi<PhotoEditorState>;
  memory: {
    isOpen: boolean;
    checks: number;
    timer: ReturnType<typeof setTimeout> | undefined;
    /** Files whose hosted photo is being loaded. */
    loading: Set<string>;
    /** The first reference of a photo: its tile stays when the reference changes. */
    origins: Map<string, string>;
  };
  list: OwnPhotoList;
  /** Leads out of the editor, to the privacy settings. */
  openPrivacy: () => void;
}

export const isSelfiePending = (bundle: ProfileStatusBundle | null): boolean =>
  bundle?.verification_status === 'pending';

export const openPhotoEditor = (list: OwnPhotoList, openPrivacy: () => void): PhotoEditor => ({
  state: createStore<PhotoEditorState>(() => ({
    queue: getProfilePhotoQueueSnapshot(),
    records: [],
    isLocked: isSelfiePending(getProfileStatusBundleSnapshot()),
    replacement: null,
    crops: null,
  })),
  memory: { isOpen: false, checks: 0, timer: undefined, loading: new Set(), origins: new Map() },
  list,
  openPrivacy,
});

/** The file shows until its hosted photo has been loaded: the tile never goes blank. */
export const shownUri = (photo: string, queue: readonly ProfilePhotoQueueItem[]): string =>
  queue.find(({ remoteUrl }) => remoteUrl === photo)?.localUri ?? photo;

export const photoKey = ({ memory }: PhotoEditor, photo: string): string => memory.origins.get(photo) ?? photo;

async function loadRecords(editor: PhotoEditor): Promise<readonly ProfilePhotoRecord[]> {
  const records = await editor.list.refresh();
  if (editor.memory.isOpen) takeRecords(editor, records);
  return records;
}

/** Never rejects: what is known stays. */
export async function refreshPhotos(editor: PhotoEditor): Promise<void> {
  await loadRecords(editor).catch(() => {});
}

export function takeRecords(editor: PhotoEditor, records: readonly ProfilePhotoRecord[]): void {
  editor.state.setState({ records });
  const isBeingChecked = records.some(
    ({ moderation_status, replacement }) => moderation_status === 'processing' || replacement?.status === 'checking',
  );
  if (!isBeingChecked) editor.memory.checks = 0;
  else if (editor.memory.checks < MOST_CHECKS) {
    editor.memory.checks += 1;
    checkLater(editor, CHECK_EVERY_MS);
  }
}

export function checkLater(editor: PhotoEditor, delay: number): void {
  clearTimeout(editor.memory.timer);
  if (editor.memory.isOpen) editor.memory.timer = setTimeout(() => void refreshPhotos(editor), delay);
}

/** None when the service has no such photo. Rejects when it can't be asked: the photo may well be there. */
export async function findRecord(editor: PhotoEditor, photo: string): Promise<ProfilePhotoRecord | undefined> {
  const isIt = ({ url }: ProfilePhotoRecord) => url === photo;
  return editor.state.getState().records.find(isIt) ?? (await loadRecords(editor)).find(isIt);
}
