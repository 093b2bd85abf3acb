import type { ReactNode } from 'react';
import { StyleSheet } from 'react-native';
import { KeyboardAvoidingView } from 'react-native-keyboard-controller';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

interface KeyboardFrameProps {
  /** The height of what stands below the field in the keyboard's place, such as stickers. */
  panelHeight?: number;
  children: ReactNode;
}

/** The part of a screen that ends in a field: this stays above the keyboard, or else above the phone's own buttons. */
export function KeyboardFrame({ panelHeight = 0, children }: KeyboardFrameProps) {
  const { bottom } = useSafeAreaInsets();
  return (
    <KeyboardAvoidingView
      behavior="translate-with-padding"
      automaticOffset
      // What lies below the field may lie under the keyboard. Switched off instead, the view would stay where it is:
      // an animated style that leaves a value out doesn't take it back.
      keyboardVerticalOffset={-(bottom + panelHeight)}
      style={[styles.frame, { paddingBottom: bottom }]}
    >
      {children}
    </KeyboardAvoidingView>
  );
}

const styles = StyleSheet.create({ frame: { flex: 1 } });
