import { formatMessageTime } from '../../ui/timeFormats';
import type { DisplayMessage } from '../conversation/chatTypes';

/** An attempt failed, and the next one comes by itself. */
const isWaiting = ({ id, pending, failed, queued }: DisplayMessage): boolean =>
  id < 0 && Boolean(queued) && !pending && !failed;

/** The small print of a message: when it was written, or that it still waits to leave. */
export const getMessageTime = (message: DisplayMessage): string =>
  isWaiting(message) ? 'Waiting' : formatMessageTime(message.created_at);
