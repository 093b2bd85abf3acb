/*
 * Shows the progress through the wizard as words and as a bar, both from the same two numbers. The
 * store's state gives the step shown and the total without skipped steps; their quotient goes into
 * a shared value, which animates the bar outside React's renders.
 */
import { useEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import Animated, { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated';
import { useStore } from 'zustand';
import { useShallow } from 'zustand/react/shallow';
import { Text } from '../../ui/Text';
import { useAppTheme } from '../../ui/ThemeProvider';
import { GUTTER, motion, space, type } from '../../ui/tokens';
import type { Wizard } from './wizard';
import { countSteps } from './wizardSteps';
import { skippedSteps } from './wizardWalk';

/** How far the member has come. */
export function WizardHeader({ wizard }: { wizard: Wizard }) {
  const { colors } = useAppTheme();
  // Compares the two fields rather than the object around them, so typing an answer that moves
  // neither number causes no render here.
  const { shown, total } = useStore(
    wizard.state,
    useShallow((state) => countSteps(state.step, skippedSteps(state))),
  );
  // Starts at the current share, so the bar stands in place when it first appears and moves only
  // on later changes.
  const share = useSharedValue(shown / total);
  // The total matters as well as the step: when a step becomes skipped, 3 of 10 turns into 3 of 9
  // and the bar grows from 0.3 to 0.33.
  useEffect(() => {
    share.set(withTiming(shown / total, { duration: motion.fade }));
  }, [share, shown, total]);
  const filled = useAnimatedStyle(() => ({ transform: [{ scaleX: share.get() }] }));
  const label = `Step ${shown} of ${total}`;
  return (
    <View
      accessible
      role="progressbar"
      aria-label={label}
      aria-valuenow={Math.round((shown / total) * 100)}
      aria-valuemin={0}
      aria-valuemax={100}
      style={styles.header}
    >
      <Text style={[type.eyebrow, { color: colors.textMuted }]}>{label}</Text>
      <View style={[styles.track, { backgroundColor: colors.surfaceMuted }]}>
        <Animated.View style={[styles.bar, { backgroundColor: colors.accent }, filled]} />
      </View>
    </View>
  );
}

/**
 * The bar fills the track and is scaled down from its left edge. With the default origin it would
 * shrink towards the middle.
 */
const styles = StyleSheet.create({
  header: { gap: space.sm, paddingHorizontal: GUTTER, paddingTop: space.md, paddingBottom: space.sm },
  track: { height: 4, borderRadius: 2, overflow: 'hidden' },
  bar: { flex: 1, borderRadius: 2, transformOrigin: 'left' },
});
