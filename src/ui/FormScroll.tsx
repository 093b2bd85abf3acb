/*
 * Wraps form fields in a scroll view that keeps the focused one above the keyboard. One call of
 * `useNewForm` gives both the scroll view's props and the form that the fields reach through the
 * provider, so the two belong together.
 */
import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native';
import { KeyboardAwareScrollView } from 'react-native-keyboard-controller';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { FORM_KEYBOARD_DISMISS } from '../device/keyboardDismiss';
import { FormProvider, ROOM_FOR_BUTTONS, useNewForm } from './form';
import { GUTTER, space } from './tokens';

interface FormScrollProps {
  /**
   * Styles the content, not the scroll view, and comes last: a bottom padding given here replaces
   * the one that adds the safe area.
   */
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
}

/** The scrolling part of a screen that is written in. */
export function FormScroll({ style, children }: FormScrollProps) {
  const { bottom } = useSafeAreaInsets();
  const { form, scrollProps } = useNewForm();
  return (
    <KeyboardAwareScrollView
      {...scrollProps}
      // The button below a field stays in sight with it.
      bottomOffset={ROOM_FOR_BUTTONS}
      keyboardShouldPersistTaps="handled"
      keyboardDismissMode={FORM_KEYBOARD_DISMISS}
      showsVerticalScrollIndicator={false}
      contentContainerStyle={[styles.content, { paddingBottom: bottom + space.xxxl }, style]}
    >
      <FormProvider value={form}>{children}</FormProvider>
    </KeyboardAwareScrollView>
  );
}

const styles = StyleSheet.create({
  content: { gap: space.lg, paddingHorizontal: GUTTER, paddingTop: space.sm },
});
