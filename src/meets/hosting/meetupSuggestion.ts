import { createStore, type StoreApi } from 'zustand/vanilla';
import { keyValueStore } from '../../device/keyValueStore';
import { parseJson } from '../../device/localStore';
import { inTurn } from '../../services/inTurn';
import { isJsonRecord } from '../../services/jsonRecord';
import { isRefusal } from '../../services/requests/apiErrors';
import { getErrorMessage } from '../../services/requests/errorText';
import { readServiceTime } from '../../services/serviceTime';
import { atMemberEntry, readMemberEntry } from '../../services/session/memberStorage';
import { whileSameMember } from '../../services/session/sameMember';
import { isReady, type MeetupForm, newMeetupForm, toSuggestion } from './meetupForm';
import { fetchMyMeetups, type MeetupLimits, type MeetupSuggestion, suggestMeetup } from './meetupsApi';

interface SuggestionState {
  form: MeetupForm;
  isSending: boolean;
  problem: string | null;
}

interface StoredSuggestion {
  form: MeetupForm;
  /** It was sent, and no clear answer came: the service may have it. */
  isInDoubt: boolean;
}

export interface OpenSuggestion {
  owner: string;
  limits: MeetupLimits;
  state: StoreApi<SuggestionState>;
  isSameMember: () => boolean;
  isInDoubt: boolean;
}

const ENTRY = 'livoza_meetup_suggestion:';

export function openSuggestion(owner: string, limits: MeetupLimits): OpenSuggestion {
  const state = createStore<SuggestionState>(() => ({ form: newMeetupForm(), isSending: false, problem: null }));
  const view = { owner, limits, state, isSameMember: whileSameMember(), isInDoubt: false };
  void restore(view, state.getState().form);
  return view;
}

/** What was written before the member left, or the app ended. Days that have passed make room for new ones. */
async function restore(view: OpenSuggestion, fresh: MeetupForm): Promise<void> {
  const stored = parseJson(await readMemberEntry(ENTRY));
  if (!isJsonRecord(stored) || view.state.getState().form !== fresh) return;
  // Only this file writes them, so that a record has all of its fields.
  const { form, isInDoubt } = stored as unknown as StoredSuggestion;
  const { startsAt, endsAt } = form.startsAt > Date.now() ? form : fresh;
  view.isInDoubt = isInDoubt;
  view.state.setState({ form: { ...form, startsAt, endsAt } });
}

function save(view: OpenSuggestion): void {
  if (!view.isSameMember()) return;
  const stored: StoredSuggestion = { form: view.state.getState().form, isInDoubt: view.isInDoubt };
  void atMemberEntry(ENTRY, (key) => keyValueStore.setItem(key, JSON.stringify(stored)));
}

export function changeSuggestion(view: OpenSuggestion, change: Partial<MeetupForm>): void {
  view.state.setState(({ form }) => ({ form: { ...form, ...change } }));
  save(view);
}

/** Another time may be what the service asked for. */
export function changeSuggestedTimes(view: OpenSuggestion, form: MeetupForm): void {
  view.state.setState({ problem: null });
  changeSuggestion(view, form);
}

/** True when the team has it. */
export async function sendSuggestion(view: OpenSuggestion): Promise<boolean> {
  const { state, limits, isSameMember } = view;
  const { form, isSending } = state.getState();
  if (isSending || !isReady(form)) return false;
  state.setState({ isSending: true, problem: null });
  try {
    // The member may have come back to it while it was still on its way.
    await inTurn(`send ${ENTRY}${view.owner}`, () => deliver(view, toSuggestion(form, limits)));
    if (!isSameMember()) return false;
    void atMemberEntry(ENTRY, (key) => keyValueStore.removeItem(key));
    return true;
  } catch (error) {
    state.setState({ problem: getErrorMessage(error) || "Your meetup didn't send. Try again." });
    return false;
  } finally {
    state.setState({ isSending: false });
  }
}

/** The service takes a repeat for a second meetup: after an answer that was lost it is asked first. */
async function deliver(view: OpenSuggestion, suggestion: MeetupSuggestion): Promise<void> {
  if (view.isInDoubt && (await hasArrived(suggestion, view.owner))) return;
  view.isInDoubt = true;
  save(view);
  try {
    await suggestMeetup(suggestion, view.owner);
  } catch (error) {
    view.isInDoubt = !isRefusal(error);
    save(view);
    throw error;
  }
}

async function hasArrived({ title, starts_at }: MeetupSuggestion, owner: string): Promise<boolean> {
  const { meetups } = await fetchMyMeetups(owner);
  const start = Date.parse(starts_at);
  return meetups.some(
    (meetup) =>
      ['waiting', 'live'].includes(meetup.state) &&
      meetup.title === title &&
      readServiceTime(meetup.starts_at)?.getTime() === start,
  );
}
