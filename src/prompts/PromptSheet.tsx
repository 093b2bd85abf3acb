import { StyleSheet, View } from 'react-native';
import { BottomSheet } from '../ui/BottomSheet';
import { Button, type ButtonProps } from '../ui/Button';
import { Icon, type IconName } from '../ui/Icon';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { space, type } from '../ui/tokens';

export interface PromptSheetProps {
  visible: boolean;
  icon: IconName;
  title: string;
  body: string;
  action: Pick<ButtonProps, 'label' | 'onPress' | 'loading'>;
  /** Of the button that closes the sheet. */
  closeLabel: string;
  onClose: () => void;
}

/** How the app asks for something of its own accord. A tap beside it is a no as well. */
export function PromptSheet({ visible, icon, title, body, action, closeLabel, onClose }: PromptSheetProps) {
  const { colors } = useAppTheme();
  return (
    <BottomSheet visible={visible} closeLabel={closeLabel} onClose={onClose}>
      <View style={styles.words}>
        <View style={[styles.emblem, { backgroundColor: colors.accentSoft }]}>
          <Icon name={icon} size={28} color={colors.accent} />
        </View>
        <Text role="heading" style={[styles.title, { color: colors.text }]}>
          {title}
        </Text>
        <Text style={[styles.body, { color: colors.textMuted }]}>{body}</Text>
      </View>
      <View style={styles.buttons}>
        <Button {...action} />
        <Button label={closeLabel} variant="ghost" onPress={onClose} />
      </View>
    </BottomSheet>
  );
}

const styles = StyleSheet.create({
  words: { alignItems: 'center', gap: space.sm },
  emblem: {
    width: 64,
    height: 64,
    marginBottom: space.sm,
    borderRadius: 32,
    alignItems: 'center',
    justifyContent: 'center',
  },
  title: { ...type.display, fontSize: 28, lineHeight: 34, textAlign: 'center' },
  body: { ...type.body, maxWidth: 320, textAlign: 'center' },
  buttons: { gap: space.xs, marginTop: space.md },
});
