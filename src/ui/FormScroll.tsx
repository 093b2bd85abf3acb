import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native';
import { KeyboardAwareScrollView } from 'react-native-keyboard-controller';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { FORM_KEYBOARD_DISMISS } from '../device/keyboardDismiss';
import { FormProvider, useNewForm } from './formMessages';
import { GUTTER, space } from './tokens';

interface FormScrollProps {
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
}

/** The button below a field stays above the keyboard with it. */
const ROOM_FOR_BUTTON = 96;

/** The scrolling part of a screen that is written in. */
export function FormScroll({ style, children }: FormScrollProps) {
  const { bottom } = useSafeAreaInsets();
  const { form, scrollProps } = useNewForm();
  return (
    <KeyboardAwareScrollView
      {...scrollProps}
      bottomOffset={ROOM_FOR_BUTTON}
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
