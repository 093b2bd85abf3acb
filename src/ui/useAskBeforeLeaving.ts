import { useNavigation, usePreventRemove } from '@react-navigation/native';
import { useEffect, useRef } from 'react';
import { showAlert } from '../device/alert';

interface UnsentText {
  isUnsent: boolean;
  /** It is on its way, and may yet fail. */
  isSending?: boolean;
  /** What it is, as the member calls it. */
  name: string;
  onDiscard?: () => void;
}

/** What was written here and is kept nowhere is given up only by the member, whichever way leads off the screen. */
export function useAskBeforeLeaving({ isUnsent, isSending = false, name, onDiscard }: UnsentText): void {
  const navigation = useNavigation();
  const hasFailed = useRef(false);
  useEffect(() => {
    hasFailed.current = isUnsent && !isSending;
  }, [isUnsent, isSending]);
  usePreventRemove(isUnsent, ({ data: { action } }) => {
    const leave = () => navigation.dispatch(action);
    if (isSending) {
      showAlert({
        title: "Leave before it's sent?",
        message: `Your ${name} is still on its way. If it doesn't get through, you'll have to write it again.`,
        buttons: [
          { text: 'Stay', style: 'cancel' },
          // Should it have failed since the question was asked, its words are still here, and the reason is told next.
          { text: 'Leave', onPress: () => hasFailed.current || leave() },
        ],
      });
      return;
    }
    showAlert({
      title: 'Leave without sending?',
      message: `Your ${name} hasn't been sent yet.`,
      buttons: [
        { text: 'Keep writing', style: 'cancel' },
        {
          text: 'Discard',
          style: 'destructive',
          onPress: () => {
            onDiscard?.();
            leave();
          },
        },
      ],
    });
  });
}
