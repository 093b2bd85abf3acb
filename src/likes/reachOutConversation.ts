import { createStore, type StoreApi } from 'zustand/vanilla';
import { forgetPerson } from '../chat/conversation/forgetPerson';
import { showAlert } from '../device/alert';
import { blockUser } from '../people/blocks';
import { fetchGoldReachOut, type GoldReachOut, replyToGoldReachOut } from '../services/api/likesApi';
import { emitMatchmakingEvent } from '../services/matchmakingBus';
import { getErrorMessage } from '../services/requests/errorText';
import { settle } from '../services/session/sameMember';
import { haptic } from '../ui/haptic';
import { type MessageDraft, openMessageDraft } from './messageDraft';

/** How soon the sender sees an answer. */
const ASK_EVERY_MS = 15_000;

interface ReachOutState {
  record: GoldReachOut | null;
  isSending: boolean;
  isBlocking: boolean;
}

/** The screen's ways out. */
export interface ReachOutExits {
  back: () => void;
  openChat: (record: GoldReachOut, matchId: number) => void;
  openLikes: () => void;
}

interface ReachOutConversation {
  /** 0 when the screen was opened without one. */
  id: number;
  state: StoreApi<ReachOutState>;
  reply: MessageDraft;
  memory: {
    /** Raised by whatever brings a record: what was asked for before is older. */
    generation: number;
    isLoading: boolean;
    isOver: boolean;
  };
}

export const openReachOutConversation = (id: number): ReachOutConversation => ({
  id,
  state: createStore<ReachOutState>(() => ({
    record: null,
    isSending: false,
    isBlocking: false,
  })),
  reply: openMessageDraft(`reply:${id}`, 'gold-reply'),
  memory: { generation: 0, isLoading: false, isOver: false },
});

/** Keeps the conversation up to date while the screen is in view. Gives the function that ends the visit. */
export function visitReachOut(conversation: ReachOutConversation, exits: ReachOutExits): () => void {
  void load(conversation, exits);
  const clock = setInterval(() => {
    const { record } = conversation.state.getState();
    if (!conversation.memory.isLoading && record?.role === 'sender' && record.status === 'pending')
      void load(conversation, exits);
  }, ASK_EVERY_MS);
  return () => {
    clearInterval(clock);
    // Nobody waits any more for what was asked for.
    conversation.memory.generation += 1;
  };
}

/** A failure is only told where there is nothing to show. */
async function load(conversation: ReachOutConversation, exits: ReachOutExits): Promise<void> {
  const { id, state, memory } = conversation;
  if (id === 0) return;
  memory.generation += 1;
  const { generation } = memory;
  const isCurrent = () => generation === memory.generation && !memory.isOver;
  memory.isLoading = true;
  await settle(fetchGoldReachOut(id), {
    done(record) {
      if (isCurrent()) takeRecord(conversation, record, exits);
    },
    failed(error) {
      if (!isCurrent() || state.getState().record) return;
      showAlert({
        title: 'Reach-out unavailable',
        message: getErrorMessage(error) || 'This reach-out is no longer available.',
        buttons: [{ text: 'Back', onPress: exits.back }],
      });
    },
  });
  if (isCurrent()) memory.isLoading = false;
}

/** An answered reach-out is a match, and goes on as a chat. */
function takeRecord({ state, memory }: ReachOutConversation, record: GoldReachOut, { openChat }: ReachOutExits): void {
  if (memory.isOver) return;
  memory.generation += 1;
  memory.isLoading = false;
  state.setState({ record });
  const { match_id: matchId, user_id: userId } = record;
  if (matchId === null) return;
  memory.isOver = true;
  emitMatchmakingEvent({ type: 'match_created', matchId, userId });
  openChat(record, matchId);
}

export async function sendReply(conversation: ReachOutConversation, exits: ReachOutExits): Promise<void> {
  const { id, state, reply } = conversation;
  const { text, clientId } = reply.state.getState();
  if (id === 0 || !text.trim() || state.getState().isSending) return;
  state.setState({ isSending: true });
  haptic.tap();
  await settle(replyToGoldReachOut(id, text.trim(), clientId), {
    done(record) {
      reply.finish();
      takeRecord(conversation, record, exits);
    },
    failed: (error) =>
      showAlert({ title: 'Reply', message: getErrorMessage(error) || 'Your reply could not be sent.' }),
  });
  state.setState({ isSending: false });
}

interface Person {
  userId: number;
  name: string;
}

export function askToBlock(conversation: ReachOutConversation, { userId, name }: Person, exits: ReachOutExits): void {
  if (!userId || conversation.state.getState().isBlocking) return;
  showAlert({
    title: `Block ${name}?`,
    message: "They won't be able to contact you or see your profile.",
    buttons: [
      { text: 'Cancel', style: 'cancel' },
      { text: 'Block', style: 'destructive', onPress: () => void block(conversation, userId, exits) },
    ],
  });
}

async function block({ state, memory }: ReachOutConversation, userId: number, exits: ReachOutExits): Promise<void> {
  state.setState({ isBlocking: true });
  await settle(blockUser(userId, 'blocked_from_direct_reach_out'), {
    done() {
      memory.isOver = true;
      forgetPerson(userId);
      exits.openLikes();
    },
    failed: (error) =>
      showAlert({ title: 'Block', message: getErrorMessage(error) || 'Could not block this profile.' }),
  });
  state.setState({ isBlocking: false });
}
