import { createStore, type StoreApi } from 'zustand/vanilla';
import { isProfileAnswerVisible, type ProfileVisibilityFlag } from '../../answers/answerVisibility';
import { showAlert } from '../../device/alert';
import type { UserProfile } from '../../services/profileRecords';
import { isRefusal } from '../../services/requests/apiErrors';
import { getErrorMessage } from '../../services/requests/errorText';
import { findProfileEditIssue, PROFILE_EDIT_SAVE_FAILED_MESSAGE } from './profileEditRules';

export const AUTO_SAVE_MS = 1_500;
/** What is typed is kept once the fingers rest, so that no letter waits for the phone's storage. */
const KEEP_TYPED_MS = 300;
const TYPED: ReadonlySet<string> = new Set(['bio', 'university']);

/** Saved by themselves, as they are changed. */
export type ProfileEditDraft = Required<
  Pick<
    UserProfile,
    | 'bio'
    | 'university'
    | 'classYear'
    | 'intent'
    | 'interests'
    | 'prompts'
    | 'relationshipType'
    | 'ethnicity'
    | 'children'
    | 'familyPlans'
    | 'religion'
    | 'drinking'
  >
>;

export type AnswerField = keyof ProfileEditDraft;

export interface EditorState {
  /** The profile as the phone shows it. */
  profile: UserProfile | null;
  /** The profile's answers, with what the member has changed since the editor opened. */
  answers: ProfileEditDraft;
  /** Saved by a button of its own. */
  name: string;
  /** Why the last change was refused. */
  refusal: { message: string; fields: readonly AnswerField[] } | null;
  /** The last changes wait on this phone for the service. */
  isWaiting: boolean;
}

/** How changes of the own profile reach the service. Those that reject have taken the change back. */
export interface ProfileSaves {
  /** Stores what is saved in a moment, in place of what was kept so before. */
  onKeepChanges: (changes: Partial<UserProfile>) => void;
  onSaveProfile: (changes: Partial<UserProfile>, options?: { keepUnheard?: boolean }) => Promise<boolean | 'kept'>;
  /** False when the service didn't take it. */
  onSaveVisibility: (flag: ProfileVisibilityFlag, isVisible: boolean) => Promise<boolean>;
  onSaveGender: (gender: string) => Promise<boolean>;
}

export interface ProfileEditor {
  state: StoreApi<EditorState>;
  memory: {
    isOpen: boolean;
    /** What the member changed, and how far it has come. */
    changes: Map<AnswerField, 'new' | 'sent' | 'refused'>;
    timer: ReturnType<typeof setTimeout> | undefined;
    keepTimer: ReturnType<typeof setTimeout> | undefined;
    lastAlert: string | null;
  };
  saves: ProfileSaves;
}

const readAnswers = (profile: UserProfile | null): ProfileEditDraft => ({
  bio: profile?.bio ?? '',
  university: profile?.university ?? '',
  classYear: profile?.classYear ?? '',
  intent: profile?.intent ?? '',
  interests: profile?.interests ?? [],
  prompts: profile?.prompts ?? [],
  relationshipType: profile?.relationshipType ?? '',
  ethnicity: profile?.ethnicity ?? [],
  children: profile?.children ?? '',
  familyPlans: profile?.familyPlans ?? '',
  religion: profile?.religion ?? '',
  drinking: profile?.drinking ?? '',
});

export const openProfileEditor = (profile: UserProfile | null, saves: ProfileSaves): ProfileEditor => ({
  state: createStore<EditorState>(() => ({
    profile,
    answers: readAnswers(profile),
    name: profile?.name ?? '',
    refusal: null,
    isWaiting: Boolean(profile?.unsent?.length),
  })),
  memory: { isOpen: true, changes: new Map(), timer: undefined, keepTimer: undefined, lastAlert: null },
  saves,
});

const isSame = (one: unknown, other: unknown): boolean => JSON.stringify(one) === JSON.stringify(other);

const pick = (answers: ProfileEditDraft, fields: readonly AnswerField[]): Partial<ProfileEditDraft> =>
  Object.fromEntries(fields.map((field) => [field, answers[field]]));

/** The profile has changed: what the member hasn't touched here follows it. */
export function followProfile(editor: ProfileEditor, profile: UserProfile | null): void {
  const { profile: before, answers, name, isWaiting } = editor.state.getState();
  if (profile === before) return;
  const stored = readAnswers(profile);
  const fields = Object.keys(answers) as AnswerField[];
  const news = fields.filter((field) => !editor.memory.changes.has(field) && !isSame(stored[field], answers[field]));
  editor.state.setState({
    profile,
    answers: news.length > 0 ? { ...answers, ...pick(stored, news) } : answers,
    name: profile?.name === before?.name ? name : (profile?.name ?? ''),
    isWaiting: isWaiting && Boolean(profile?.unsent?.length),
  });
}

export function changeAnswers(editor: ProfileEditor, change: Partial<ProfileEditDraft>): void {
  const { state, memory } = editor;
  state.setState(({ answers }) => ({ answers: { ...answers, ...change } }));
  const fields = Object.keys(change) as AnswerField[];
  for (const field of fields) memory.changes.set(field, 'new');
  clearTimeout(memory.timer);
  memory.timer = setTimeout(() => void saveChanges(editor), AUTO_SAVE_MS);
  clearTimeout(memory.keepTimer);
  if (fields.some((field) => TYPED.has(field))) {
    memory.keepTimer = setTimeout(() => keepChanges(editor), KEEP_TYPED_MS);
  } else keepChanges(editor);
}

const keepChanges = (editor: ProfileEditor): void =>
  editor.saves.onKeepChanges(toPatch(editor.state.getState().answers, sendable(editor)));

export const changeName = ({ state }: ProfileEditor, name: string): void => state.setState({ name });

/** A bio can be changed, but not emptied: when the member turns away from an empty field, the last one is back. */
export function takeBackEmptiedBio({ state, memory }: ProfileEditor): void {
  const { answers, profile } = state.getState();
  if (answers.bio.trim()) return;
  memory.changes.delete('bio');
  state.setState({ answers: { ...answers, ...pick(readAnswers(profile), ['bio']) } });
}

export const SECTION_FIELDS = {
  name_bio: 'bio',
  interests: 'interests',
  university: 'university',
  prompts: 'prompts',
} as const satisfies Record<string, AnswerField>;

/** What goes to the service: an answer that it would refuse stays behind, and holds back no other. */
function sendable({ state, memory: { changes } }: ProfileEditor): AnswerField[] {
  const { answers, profile } = state.getState();
  const checked = { ...answers };
  const heldBack = new Set<AnswerField>(answers.bio.trim() ? [] : ['bio']);
  for (let issue = findProfileEditIssue(checked); issue; issue = findProfileEditIssue(checked)) {
    const field = SECTION_FIELDS[issue.section];
    // The profile itself is refused as it stands, whatever goes with it.
    if (!changes.has(field) || heldBack.has(field)) return [];
    heldBack.add(field);
    Object.assign(checked, pick(readAnswers(profile), [field]));
  }
  // A year takes its school along.
  if (heldBack.has('university')) heldBack.add('classYear');
  return [...changes].flatMap(([field, status]) => (status === 'new' && !heldBack.has(field) ? [field] : []));
}

const NETWORK_TEXTS = ['load failed', 'failed to fetch', 'network request failed'];
const NETWORK_PARTS = ['unable to refresh session', 'timed out', 'check your connection'];

export function describeProfileSaveError(error: unknown): string {
  const message = error instanceof Error ? getErrorMessage(error).trim() : '';
  const words = message.toLowerCase();
  const isVague = !words || NETWORK_TEXTS.includes(words) || NETWORK_PARTS.some((part) => words.includes(part));
  return isVague ? PROFILE_EDIT_SAVE_FAILED_MESSAGE : message;
}

function toPatch(answers: ProfileEditDraft, fields: readonly AnswerField[]): Partial<UserProfile> {
  const patch: Partial<UserProfile> = pick(answers, fields);
  // The year is that of the school.
  if (!fields.includes('university') && !fields.includes('classYear')) return patch;
  const school = answers.university.trim();
  const university = school === 'Other' ? '' : school;
  return { ...patch, university, classYear: university && answers.classYear };
}

/** Never rejects. The service judges a whole profile: of several refused answers, each is tried again by itself. */
async function send(editor: ProfileEditor, fields: readonly AnswerField[]): Promise<void> {
  const { state, memory } = editor;
  const { changes } = memory;
  const { answers } = state.getState();
  const isUnchanged = (field: AnswerField) => state.getState().answers[field] === answers[field];
  for (const field of fields) changes.set(field, 'sent');
  try {
    const outcome = await editor.saves.onSaveProfile(toPatch(answers, fields), { keepUnheard: true });
    memory.lastAlert = null;
    const isRefused = [...changes.values()].includes('refused');
    state.setState({ isWaiting: outcome === 'kept', ...(!isRefused && { refusal: null }) });
  } catch (error) {
    if (isRefusal(error) && fields.length > 1) {
      await Promise.all(fields.map((field) => send(editor, [field])));
      return;
    }
    // What the service never judged goes again with the next save.
    for (const field of fields.filter(isUnchanged)) changes.set(field, isRefusal(error) ? 'refused' : 'new');
    const message = describeProfileSaveError(error);
    state.setState({ refusal: { message, fields } });
    console.warn('Auto-save failed', getErrorMessage(error));
    if (message === memory.lastAlert) return;
    memory.lastAlert = message;
    showAlert({ title: memory.isOpen ? "Couldn't save your profile" : 'Changes not saved', message });
  }
}

/** Saves without waiting for a pause in the typing, as when the app goes to the background. Never rejects. */
export async function saveChanges(editor: ProfileEditor): Promise<void> {
  clearTimeout(editor.memory.timer);
  clearTimeout(editor.memory.keepTimer);
  keepChanges(editor);
  const fields = sendable(editor);
  if (fields.length > 0) await send(editor, fields);
}

/** The member leaves: the last changes go, and what can't go is named. */
export function closeProfileEditor(editor: ProfileEditor): void {
  const { state, memory } = editor;
  const { changes } = memory;
  memory.isOpen = false;
  // The last word on them, also if it is the same.
  memory.lastAlert = null;
  void saveChanges(editor);
  const isLeftBehind = [...changes.values()].some((status) => status !== 'sent');
  changes.clear();
  if (!isLeftBehind) return;
  const { answers, refusal } = state.getState();
  const message = findProfileEditIssue(answers)?.message ?? refusal?.message;
  if (message) showAlert({ title: 'Changes not saved', message });
}

export async function toggleAnswerVisibility(editor: ProfileEditor, flag: ProfileVisibilityFlag): Promise<void> {
  const isVisible = isProfileAnswerVisible(editor.state.getState().profile, flag);
  if (await editor.saves.onSaveVisibility(flag, !isVisible)) return;
  showAlert({
    title: "Couldn't update visibility",
    message: "Check your connection and try again. Your profile hasn't changed.",
  });
}
