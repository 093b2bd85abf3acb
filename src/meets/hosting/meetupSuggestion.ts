import { createStore, type StoreApi } from 'zustand/vanilla';
import { keepDraft, restoreDraft } from '../../services/draft';
import { inTurn } from '../../services/inTurn';
import { isRefusal } from '../../services/requests/apiErrors';
import { getErrorMessage } from '../../services/requests/errorText';
import { flag, recordOf } from '../../services/requests/replyShapes';
import { readServiceTime } from '../../services/serviceTime';
import { whileSameMember } from '../../services/session/sameMember';
import { bumpMeetDataGeneration } from '../meetGenerations';
import { isReady, type MeetupForm, meetupForm, newMeetupForm, toSuggestion } from './meetupForm';
import { fetchMyMeetups, type MeetupLimits, type MeetupSuggestion, suggestMeetup } from './meetupsApi';

interface SuggestionState {
  form: MeetupForm;
  isSending: boolean;
  problem: string | null;
}

const storedSuggestion = recordOf({ form: meetupForm, isInDoubt: flag });

export interface OpenSuggestion {
  owner: string;
  limits: MeetupLimits;
  state: StoreApi<SuggestionState>;
  memory: {
    /** It was sent, and no clear answer came: the service may have it. */
    isInDoubt: boolean;
  };
  isSameMember: () => boolean;
}

const ENTRY = 'livoza_meetup_suggestion:';

export function openSuggestion(owner: string, limits: MeetupLimits): OpenSuggestion {
  const state = createStore<SuggestionState>(() => ({ form: newMeetupForm(), isSending: false, problem: null }));
  const view = { owner, limits, state, memory: { isInDoubt: false }, isSameMember: whileSameMember() };
  const fresh = state.getState().form;
  void restoreDraft(ENTRY, {
    read: storedSuggestion,
    take({ form, isInDoubt }) {
      if (state.getState().form !== fresh) return;
      // Days that have passed make room for new ones.
      const { startsAt, endsAt } = form.startsAt > Date.now() ? form : fresh;
      view.memory.isInDoubt = isInDoubt;
      state.setState({ form: { ...form, startsAt, endsAt } });
    },
  });
  return view;
}

function save({ state, memory, isSameMember }: OpenSuggestion): void {
  const { form } = state.getState();
  const { isInDoubt } = memory;
  if (isSameMember()) void keepDraft(ENTRY, () => ({ form, isInDoubt }));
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
    void keepDraft(ENTRY, () => null);
    return true;
  } catch (error) {
    state.setState({ problem: getErrorMessage(error) || "Your meetup didn't send. Try again." });
    return false;
  } finally {
    // A list that is on its way lacks the meetup, which may have arrived although its answer was lost.
    bumpMeetDataGeneration(view.owner);
    state.setState({ isSending: false });
  }
}

/** The service takes a repeat for a second meetup: after an answer that was lost it is asked first. */
async function deliver(view: OpenSuggestion, suggestion: MeetupSuggestion): Promise<void> {
  if (view.memory.isInDoubt && (await hasArrived(suggestion, view.owner))) return;
  view.memory.isInDoubt = true;
  save(view);
  try {
    await suggestMeetup(suggestion, view.owner);
  } catch (error) {
    view.memory.isInDoubt = !isRefusal(error);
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
