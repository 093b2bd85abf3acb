import { useNavigation, usePreventRemove } from '@react-navigation/native';
import { showAlert } from '../device/alert';

interface UnsentText {
  isUnsent: boolean;
  /** What it is, as the member calls it. */
  name: string;
  onDiscard?: () => void;
}

/** What was written here and is kept nowhere is given up only by the member, whichever way leads off the screen. */
export function useAskBeforeLeaving({ isUnsent, name, onDiscard }: UnsentText): void {
  const navigation = useNavigation();
  usePreventRemove(isUnsent, ({ data: { action } }) =>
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
            navigation.dispatch(action);
          },
        },
      ],
    }),
  );
}
