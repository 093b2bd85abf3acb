import type { ReactNode } from 'react';
import { StyleSheet } from 'react-native';
import { KeyboardAwareScrollView } from 'react-native-keyboard-controller';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { FORM_KEYBOARD_DISMISS } from '../device/keyboardDismiss';
import { ScreenHeader } from '../ui/ScreenHeader';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { GUTTER, space, type } from '../ui/tokens';

interface EditSectionProps {
  title: string;
  text?: string;
  onBack: () => void;
  children: ReactNode;
}

/** The button below a field stays above the keyboard with it. */
const ROOM_FOR_BUTTON = 96;

/** One thing of the profile, on a page of its own. */
export function EditSection({ title, text, onBack, children }: EditSectionProps) {
  const { colors } = useAppTheme();
  const { bottom } = useSafeAreaInsets();
  return (
    <>
      <ScreenHeader title={title} onBack={onBack} />
      <KeyboardAwareScrollView
        bottomOffset={ROOM_FOR_BUTTON}
        keyboardShouldPersistTaps="handled"
        keyboardDismissMode={FORM_KEYBOARD_DISMISS}
        showsVerticalScrollIndicator={false}
        contentContainerStyle={[styles.content, { paddingBottom: bottom + space.xxxl }]}
      >
        {text && <Text style={[type.body, { color: colors.textMuted }]}>{text}</Text>}
        {children}
      </KeyboardAwareScrollView>
    </>
  );
}

/** What keeps a section from being saved, read out when it appears. */
export function EditIssue({ message }: { message: string | null }) {
  const { colors } = useAppTheme();
  return (
    <Text aria-live="polite" style={[type.label, { color: colors.danger }, !message && styles.nothing]}>
      {message}
    </Text>
  );
}

const styles = StyleSheet.create({
  content: { gap: space.lg, paddingHorizontal: GUTTER, paddingTop: space.sm },
  nothing: { display: 'none' },
});
