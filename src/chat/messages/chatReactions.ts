import { showAlert } from '../../device/alert';
import { haptic } from '../../ui/haptic';
import type { DisplayMessage } from '../conversation/chatTypes';
import { reactToMessage } from '../conversation/ownReactions';

/** The service must know the message. */
export const isReactable = ({ id, pending, failed, queued, message_type }: DisplayMessage): boolean =>
  id > 0 && !pending && !failed && !queued && message_type !== 'system';

/** Sets the member's reaction, or takes it back when it is the same one. */
export async function toggleReaction(matchId: number, message: DisplayMessage, emoji: string): Promise<void> {
  if (!isReactable(message)) return;
  haptic.select();
  const failure = await reactToMessage(matchId, message.id, emoji);
  if (failure) showAlert({ title: 'Reaction not saved', message: failure });
}
