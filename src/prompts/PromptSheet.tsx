import { StyleSheet, View } from 'react-native';
import { BottomSheet } from '../ui/BottomSheet';
import { Button, type ButtonProps } from '../ui/Button';
import { space } from '../ui/tokens';
import { PromptWords, type PromptWordsProps } from './PromptWords';

interface PromptSheetProps extends PromptWordsProps {
  visible: boolean;
  action: Pick<ButtonProps, 'label' | 'onPress' | 'loading'>;
  /** The words on the button that closes the sheet. */
  closeLabel: string;
  onClose: () => void;
}

/** How the app asks for something of its own accord. A tap beside it is a no as well. */
export function PromptSheet({ visible, action, closeLabel, onClose, ...words }: PromptSheetProps) {
  return (
    <BottomSheet visible={visible} closeLabel={closeLabel} onClose={onClose}>
      <PromptWords {...words} />
      <View style={styles.buttons}>
        <Button {...action} />
        <Button label={closeLabel} variant="ghost" onPress={onClose} />
      </View>
    </BottomSheet>
  );
}

const styles = StyleSheet.create({ buttons: { gap: space.xs, marginTop: space.md } });
