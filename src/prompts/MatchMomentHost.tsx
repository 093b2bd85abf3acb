import { useEffect } from 'react';
import { useStore } from 'zustand';
import { CelebrationButton, CelebrationOverlay } from '../ui/CelebrationOverlay';
import { noteHappyMoment } from './happyMoments';
import { closeMatchMoment, hostMatchMoments, type MatchMomentRequest, matchMoment } from './matchMoment';

/** Mounted once beside the screens. While something covers the app, such as its lock, a match waits for its moment. */
export function MatchMomentHost({ covered = false }: { covered?: boolean }) {
  const request = useStore(matchMoment, (state) => (covered ? null : state.request));
  useEffect(hostMatchMoments, []);

  const close = (action: keyof Pick<MatchMomentRequest, 'onSendMessage' | 'onDismiss'>) => {
    closeMatchMoment();
    request?.[action]?.();
    noteHappyMoment('match');
  };
  return (
    <CelebrationOverlay
      celebration={
        request && {
          eyebrow: "IT'S A MATCH",
          title: `You and ${request.name || 'they'} like each other.`,
          body: "Say hello while it's fresh.",
          photoUrl: request.photoUrl,
        }
      }
      icon={{ name: 'heart', size: 30 }}
      onBack={() => close('onDismiss')}
    >
      <CelebrationButton label="Send a message" onPress={() => close('onSendMessage')} />
      <CelebrationButton label="Keep browsing" quiet onPress={() => close('onDismiss')} />
    </CelebrationOverlay>
  );
}
