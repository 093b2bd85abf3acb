import { createStore, type StoreApi } from 'zustand/vanilla';
import { showAlert } from '../device/alert';
import { onUsableNetwork } from '../device/backOnline';
import { createGoldReachOut, fetchLikedProfiles, type LikedProfile } from '../services/api/likesApi';
import { subscribeToAppLifecycle } from '../services/lifecycleBus';
import { onMatchmakingEvent } from '../services/matchmakingBus';
import { getErrorMessage } from '../services/requests/errorText';
import { settle } from '../services/session/sameMember';
import { haptic } from '../ui/haptic';
import { toShownPerson } from './likesRules';
import { type MessageDraft, openMessageDraft } from './messageDraft';

export interface ReachOutComposer {
  profile: LikedProfile;
  draft: MessageDraft;
}

interface SentLikesState {
  /** Null until the service has answered once. */
  profiles: readonly LikedProfile[] | null;
  isLoading: boolean;
  isRefreshing: boolean;
  hasFailed: boolean;
  /** The open sheet; null when there is none. */
  composer: ReachOutComposer | null;
  /** The people to whom a message is on its way. */
  sendingTo: ReadonlySet<number>;
}

export interface SentLikes {
  state: StoreApi<SentLikesState>;
  /** Raised by each request: the answers of older ones no longer count. */
  memory: { generation: number };
}

/** The people whom the member liked and who haven't answered yet. */
export const openSentLikes = (): SentLikes => ({
  state: createStore<SentLikesState>(() => ({
    profiles: null,
    isLoading: true,
    isRefreshing: false,
    hasFailed: false,
    composer: null,
    sendingTo: new Set(),
  })),
  memory: { generation: 0 },
});

/** Follows the news while the screen exists, even under others: who was blocked or has answered is gone at once. */
export const followSentLikes = (likes: SentLikes): (() => void) =>
  onMatchmakingEvent(({ type, userId, action }) => {
    const isOver = type === 'match_created' || (type === 'likes_changed' && action === 'pass');
    if (!isOver || userId === undefined) return;
    changeProfiles(likes, (profiles) => profiles.filter(({ user_id }) => user_id !== userId));
  });

/** Keeps the list up to date while it is in view. Gives the function that ends the visit. */
export function visitSentLikes(likes: SentLikes): () => void {
  const load = () => void loadSentLikes(likes);
  load();
  const stops = [
    subscribeToAppLifecycle({ onForeground: load }),
    onUsableNetwork(() => {
      if (likes.state.getState().hasFailed) load();
    }),
    // A push tells of a match, but not with whom.
    onMatchmakingEvent(({ type, userId }) => {
      if (type === 'match_created' && userId === undefined) load();
    }),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}

export async function loadSentLikes({ state, memory }: SentLikes): Promise<void> {
  memory.generation += 1;
  const { generation } = memory;
  state.setState({ isLoading: true, hasFailed: false });
  const change = await fetchLikedProfiles().then(
    ({ profiles }) => ({ profiles: profiles.map(toShownPerson) }),
    (error: unknown) => {
      console.warn('[LikesScreen] outgoing likes fetch failed:', error);
      return { hasFailed: true };
    },
  );
  if (generation === memory.generation) state.setState({ ...change, isLoading: false, isRefreshing: false });
}

function changeProfiles(
  likes: SentLikes,
  change: (profiles: readonly LikedProfile[]) => readonly LikedProfile[],
): void {
  const { profiles, isLoading } = likes.state.getState();
  if (profiles) likes.state.setState({ profiles: change(profiles) });
  // The list that is on its way was asked for before this.
  if (isLoading && likes.memory.generation > 0) void loadSentLikes(likes);
}

export function pullSentLikes(likes: SentLikes): Promise<void> {
  likes.state.setState({ isRefreshing: true });
  return loadSentLikes(likes);
}

/** Opens the sheet with what the member once began to write to this person. */
export function openReachOutComposer({ state }: SentLikes, profile: LikedProfile): void {
  const { user_id, gold_reach_out_id } = profile;
  // A draft whose arrival the phone never heard of belongs to the message before: the service would take it for that.
  const draft = openMessageDraft(`reach-out:${user_id}:${gold_reach_out_id ?? 0}`, 'gold');
  state.setState({ composer: { profile, draft } });
}

export const closeReachOutComposer = ({ state }: SentLikes): void => state.setState({ composer: null });

/** Hands over the number of the reach-out, unless the member has begun to write to somebody else. */
export async function sendReachOut(
  likes: SentLikes,
  { profile, draft }: ReachOutComposer,
  openReachOut: (profile: LikedProfile, reachOutId: number) => void,
): Promise<void> {
  const { state } = likes;
  const { text, clientId } = draft.state.getState();
  const userId = profile.user_id;
  const { sendingTo } = state.getState();
  if (!text.trim() || sendingTo.has(userId)) return;
  state.setState({ sendingTo: new Set([...sendingTo, userId]) });
  haptic.tap();
  await settle(createGoldReachOut(userId, text.trim(), clientId), {
    done({ reach_out_id, status }) {
      draft.finish();
      const reachOut = { gold_reach_out_id: reach_out_id, gold_reach_out_status: status };
      changeProfiles(likes, (profiles) =>
        profiles.map((one) => (one.user_id === userId ? { ...one, ...reachOut } : one)),
      );
      const { composer } = state.getState();
      if (composer && composer.profile.user_id !== userId) return;
      closeReachOutComposer(likes);
      openReachOut(profile, reach_out_id);
    },
    failed: (error) =>
      showAlert({ title: 'Reach out', message: getErrorMessage(error) || 'Your message could not be sent.' }),
  });
  const others = new Set(state.getState().sendingTo);
  others.delete(userId);
  state.setState({ sendingTo: others });
}
