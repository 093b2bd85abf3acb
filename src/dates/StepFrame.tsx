/*
 * Lays out one step of a form: content that scrolls clear of the keyboard, with an optional action
 * in a footer beneath it. The footer reports its height after layout, and the scroll view adds
 * that to the distance it keeps between the focused field and the keyboard.
 */
import { type ComponentProps, type ReactNode, useState } from 'react';
import { StyleSheet } from 'react-native';
import { KeyboardAwareScrollView } from 'react-native-keyboard-controller';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { FORM_KEYBOARD_DISMISS } from '../device/keyboardDismiss';
import { KeyboardFooter } from '../ui/KeyboardFooter';
import { useAppTheme } from '../ui/ThemeProvider';
import { control, GUTTER, space } from '../ui/tokens';

/** The room below the field that is written in, so that the places that fit stay in sight. */
const ROOM_FOR_PICKS = control.heightCompact + 2 * space.md;

interface StepFrameProps extends Pick<ComponentProps<typeof KeyboardAwareScrollView>, 'refreshControl'> {
  /**
   * Usually the button that leads on; without it no footer is drawn.
   */
  action?: ReactNode;
  children: ReactNode;
}

/** The way on lies under the thumb, and on the keyboard when that is open. */
export function StepFrame({ action, refreshControl, children }: StepFrameProps) {
  const { colors } = useAppTheme();
  const { bottom } = useSafeAreaInsets();
  // Measured instead of fixed, because the action can be any content. It is 0 until the first
  // layout.
  const [footerHeight, setFooterHeight] = useState(0);
  // "handled" lets a tap on a button or chip work while the keyboard is open; otherwise the first
  // tap would merely close it. Without a footer the content is the lowest thing on the screen, so
  // it adds the bottom inset to its own padding.
  return (
    <>
      <KeyboardAwareScrollView
        bottomOffset={footerHeight + ROOM_FOR_PICKS}
        keyboardShouldPersistTaps="handled"
        keyboardDismissMode={FORM_KEYBOARD_DISMISS}
        showsVerticalScrollIndicator={false}
        refreshControl={refreshControl}
        style={styles.scroll}
        contentContainerStyle={[styles.content, !action && { paddingBottom: bottom + space.xxl }]}
      >
        {children}
      </KeyboardAwareScrollView>
      {action && (
        <KeyboardFooter
          onLayout={({ nativeEvent }) => setFooterHeight(nativeEvent.layout.height)}
          style={[styles.footer, { backgroundColor: colors.background }]}
        >
          {action}
        </KeyboardFooter>
      )}
    </>
  );
}

/**
 * The scroll view takes the height that the footer leaves, which keeps the footer at the bottom
 * even when the content is short.
 */
const styles = StyleSheet.create({
  scroll: { flex: 1 },
  content: { gap: space.lg, paddingHorizontal: GUTTER, paddingTop: space.sm, paddingBottom: space.lg },
  footer: { gap: space.xs, paddingTop: space.sm, paddingHorizontal: GUTTER },
});
