import { createStore } from 'zustand/vanilla';
import { showAlert } from '../device/alert';
import { markPromptOnScreen } from './promptCoordinator';

export interface MatchMomentRequest {
  name: string;
  photoUrl?: string;
  /** What "Send a message" does. */
  onSendMessage?: () => void;
  /** What "Keep browsing" does beside closing. */
  onDismiss?: () => void;
}

/** The moment that is on the screen; a newer one takes its place. */
export const matchMoment = createStore<{ request: MatchMomentRequest | null }>(() => ({ request: null }));

let isHostMounted = false;

/** Called by the one host while it can show a moment. */
export function hostMatchMoments(): () => void {
  isHostMounted = true;
  return () => {
    isHostMounted = false;
    closeMatchMoment();
  };
}

/** Takes the moment away. Its actions are the caller's to run; a sign-out runs none. */
export function closeMatchMoment(): void {
  matchMoment.setState({ request: null });
  markPromptOnScreen('match-moment', false);
}

/** Celebrates a match over whatever screen is open. */
export function showMatchMoment(request: MatchMomentRequest): void {
  if (isHostMounted) {
    markPromptOnScreen('match-moment', true);
    matchMoment.setState({ request });
    return;
  }
  showAlert({
    title: "It's a Match!",
    message: `You and ${request.name} liked each other!`,
    buttons: [
      { text: 'Send a message', onPress: request.onSendMessage },
      { text: 'Keep browsing', onPress: request.onDismiss },
    ],
  });
}
