/*
 * Shows a waiting view: a ring turning around a scan icon, with a title and a line of text below.
 * Nothing here measures progress or ends the wait; the parent replaces the view when its own state
 * moves on. The same two strings feed the visible words and the spoken announcement, and the title
 * also names the progress bar.
 */
import { useEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import Animated from 'react-native-reanimated';
import { SafeAreaView } from 'react-native-safe-area-context';
import { announce } from '../device/accessibility';
import { Icon } from '../ui/Icon';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { space, type } from '../ui/tokens';
import { useHardwareBack } from '../ui/wayBack';
import { AuthGround } from './AuthGround';

interface SelfieProgressProps {
  title: string;
  text: string;
  /** Called by the phone's back button; there is no other way out. */
  onBack?: () => void;
}

/**
 * One turn takes 1100 ms at constant speed and repeats without end. Linear timing keeps the ring
 * from slowing down where 360deg meets 0deg.
 */
const turning = {
  animationName: { from: { transform: [{ rotate: '0deg' }] }, to: { transform: [{ rotate: '360deg' }] } },
  animationDuration: 1100,
  animationTimingFunction: 'linear',
  animationIterationCount: 'infinite',
} as const;

/** The picture is taken, and the service looks at it. */
export function SelfieProgress({ title, text, onBack }: SelfieProgressProps) {
  const { colors } = useAppTheme();
  useHardwareBack(onBack);
  // Runs after the first render and again when either string changes, so a new text under the same
  // title is announced too. Whatever announce returns becomes the effect's cleanup, so it must
  // return nothing or a function.
  useEffect(() => announce(`${title}. ${text}`), [title, text]);
  return (
    <AuthGround>
      <SafeAreaView style={styles.middle}>
        <View role="progressbar" aria-label={title} style={styles.shell}>
          <Animated.View
            style={[styles.ring, { borderColor: colors.accentSoft, borderTopColor: colors.accent }, turning]}
          />
          <Icon name="scan-outline" size={48} color={colors.accent} />
        </View>
        <Text role="heading" style={[styles.title, { color: colors.text }]}>
          {title}
        </Text>
        <Text style={[styles.text, { color: colors.textMuted }]}>{text}</Text>
      </SafeAreaView>
    </AuthGround>
  );
}

/**
 * Side of the square that the ring fills. Half of it, 136 / 2 = 68, is the corner radius that
 * turns the square border into a circle.
 */
const RING = 136;

const styles = StyleSheet.create({
  middle: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: space.sm, padding: space.xxxl },
  shell: { width: RING, height: RING, alignItems: 'center', justifyContent: 'center', marginBottom: space.xl },
  ring: { ...StyleSheet.absoluteFill, borderWidth: 5, borderRadius: RING / 2 },
  title: { ...type.display, textAlign: 'center' },
  text: { ...type.body, maxWidth: 300, textAlign: 'center' },
});
