import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { KeyboardAvoidingView } from 'react-native-keyboard-controller';
import Animated from 'react-native-reanimated';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { IconButton } from './IconButton';
import { ModalWindow } from './ModalWindow';
import { useOpenSheet } from './openSheets';
import { Pressable } from './Pressable';
import { Text } from './Text';
import { useAppTheme } from './ThemeProvider';
import { elevation, GUTTER, radius, space, type } from './tokens';
import { useReducedMotion } from './useReducedMotion';

interface BottomSheetProps {
  visible: boolean;
  /** Called by each way out, the phone's back button among them. None: the sheet stays until it is answered. */
  onClose?: () => void;
  /** Whether a tap beside the sheet closes it; not where it would lose answers. */
  closesBeside?: boolean;
  /** Has a close button beside it; a sheet without a title brings its own way out. */
  title?: string;
  /** What the ways out are called for a screen reader. */
  closeLabel?: string;
  /** What it shows now; something else begins at its top. */
  page?: string | number;
  /** Scrolls where it is higher than the screen. */
  children: ReactNode;
}

const arrival = {
  animationName: { from: { transform: [{ translateY: 240 }] }, to: { transform: [{ translateY: 0 }] } },
  animationDuration: 220,
  animationTimingFunction: 'ease-out',
} as const;

/** Comes up over the dimmed screen, and stays above the keyboard. */
export function BottomSheet({
  visible,
  onClose,
  closesBeside = true,
  title,
  closeLabel = 'Close',
  page,
  children,
}: BottomSheetProps) {
  const { colors } = useAppTheme();
  const { top, bottom } = useSafeAreaInsets();
  const roomBelow = Math.max(bottom, space.sm);
  const reducedMotion = useReducedMotion();
  useOpenSheet(visible);
  return (
    <ModalWindow transparent visible={visible} animationType="fade" onRequestClose={onClose}>
      <KeyboardAvoidingView
        behavior="padding"
        // The keyboard covers the phone's own buttons, and may cover the room that the sheet leaves for them.
        keyboardVerticalOffset={-roomBelow}
        style={[styles.screen, { paddingTop: top + space.xxxl }]}
      >
        <View style={[StyleSheet.absoluteFill, { backgroundColor: colors.scrim }]} />
        {closesBeside && onClose && (
          <Pressable
            // A title has the close button beside it: twice the same would be read.
            {...(title ? { accessible: false, tabIndex: -1 } : { role: 'button', 'aria-label': closeLabel })}
            onPress={onClose}
            style={StyleSheet.absoluteFill}
          />
        )}
        <Animated.View
          style={[
            styles.sheet,
            { paddingBottom: roomBelow, backgroundColor: colors.surfaceElevated, borderColor: colors.border },
            !reducedMotion && arrival,
          ]}
        >
          {title && (
            <View style={styles.header}>
              <Text role="heading" style={[styles.title, { color: colors.text }]}>
                {title}
              </Text>
              <IconButton name="close" accessibilityLabel={closeLabel} variant="plain" onPress={onClose} />
            </View>
          )}
          <ScrollView
            key={page}
            keyboardShouldPersistTaps="handled"
            alwaysBounceVertical={false}
            style={styles.scroll}
            contentContainerStyle={[styles.content, !title && styles.untitled]}
          >
            {children}
          </ScrollView>
        </Animated.View>
      </KeyboardAvoidingView>
    </ModalWindow>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, justifyContent: 'flex-end' },
  sheet: {
    ...elevation.sheet,
    flexShrink: 1,
    borderWidth: 1,
    borderBottomWidth: 0,
    borderTopLeftRadius: radius.hero,
    borderTopRightRadius: radius.hero,
  },
  header: {
    flexDirection: 'row',
    alignItems: 'center',
    paddingTop: space.md,
    paddingLeft: GUTTER,
    paddingRight: space.sm,
  },
  title: { ...type.heading, flex: 1 },
  scroll: { flexGrow: 0 },
  content: { gap: space.md, paddingTop: space.sm, paddingBottom: space.lg, paddingHorizontal: GUTTER },
  untitled: { paddingTop: space.xxl },
});
