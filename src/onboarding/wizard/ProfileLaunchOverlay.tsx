/*
 * Covers the wizard with a modal that is drawn from its props: the parent decides whether it
 * shows, in which phase and with which counts, and gets button presses back through two callbacks.
 * The phase picks the title and the body: a photo error gets an explanation and a way to the
 * photos, the other phases a rotating status line, and waiting for photos adds a count and, once
 * stalled, two more buttons. Visibility and phase together give one moving flag, which drives both
 * the line timer and the heart, so both rest while the overlay is hidden or shows an error.
 */
import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import Animated from 'react-native-reanimated';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { ModalWindow } from '../../ui/ModalWindow';
import { Text } from '../../ui/Text';
import { useAppTheme } from '../../ui/ThemeProvider';
import { GUTTER, space, type } from '../../ui/tokens';
import { useReducedMotion } from '../../ui/useReducedMotion';
import type { ProfileLaunchPhase } from './launchRules';

/**
 * Shown in this order and then from the start again, so "Almost there" can be followed by the
 * first line on a long launch: one round takes 4 × 2600 = 10400 ms.
 */
const LINES = [
  'Giving your profile its final polish',
  'Saving your best photos',
  'Getting your first matches ready',
  'Almost there',
] as const;
const LINE_MS = 2600;

interface ProfileLaunchOverlayProps {
  visible: boolean;
  /**
   * The idle phase has no title or body here, so the parent must pass one of the other three even
   * while the overlay is hidden.
   */
  phase: Exclude<ProfileLaunchPhase, 'idle'>;
  /** The photos take long. */
  stalled: boolean;
  savedPhotoCount: number;
  minPhotoCount: number;
  onRetry: () => void;
  onReviewPhotos: () => void;
}

/**
 * Keyed by the phase type, so a phase added there fails to compile until it has a title here.
 */
const TITLES: Record<ProfileLaunchOverlayProps['phase'], string> = {
  photo_error: 'One photo needs attention',
  submitting: 'Launching your profile',
  waiting_for_photos: 'Finalizing your profile',
};

/** Covers the wizard from Finish until the profile is out; only its buttons lead back. */
export function ProfileLaunchOverlay({
  visible,
  phase,
  stalled,
  savedPhotoCount,
  minPhotoCount,
  onRetry,
  onReviewPhotos,
}: ProfileLaunchOverlayProps) {
  const { colors } = useAppTheme();
  const isWaiting = phase === 'waiting_for_photos';
  // Hooks run even while the modal is hidden, so without the check of visible the line timer would
  // tick on behind the wizard.
  const isMoving = visible && phase !== 'photo_error';
  // The line is also the key of its Animated.View: new words mount a new view, which plays the
  // fade-in again.
  const line = useRotatingLine(isMoving);
  // More photos than the minimum may be saved: 3 saved with a minimum of 2 reads "Photos 2 of 2
  // saved", not "3 of 2".
  const saved = Math.min(savedPhotoCount, minPhotoCount);
  // The empty onRequestClose leaves a request to close, such as Android's back button, without
  // effect, so the phase alone decides what the member can do.
  return (
    <ModalWindow transparent visible={visible} animationType="fade" onRequestClose={() => {}}>
      <View aria-modal accessibilityViewIsModal style={[styles.screen, { backgroundColor: colors.background }]}>
        <HeartStage isMoving={isMoving} />
        <Text role="heading" style={[styles.title, { color: colors.text }]}>
          {TITLES[phase]}
        </Text>
        {phase === 'photo_error' ? (
          <>
            <Text style={[styles.text, { color: colors.textMuted }]}>
              A photo could not be saved. Review your photos, then launch again.
            </Text>
            <Button label="Review photos" onPress={onReviewPhotos} style={styles.action} />
          </>
        ) : (
          <Animated.View key={line} style={lineStyle}>
            <Text role="status" aria-live="polite" style={[styles.text, { color: colors.textMuted }]}>
              {line}
            </Text>
          </Animated.View>
        )}
        {isWaiting && (
          <Text style={[type.bodyStrong, { color: colors.text }]}>{`Photos ${saved} of ${minPhotoCount} saved`}</Text>
        )}
        {isWaiting && stalled && (
          <>
            <Text style={[styles.text, { color: colors.textMuted }]}>
              Taking longer than usual. Check your connection — we will keep trying.
            </Text>
            <View style={styles.choices}>
              <Button compact variant="secondary" label="Retry now" onPress={onRetry} />
              <Button compact variant="secondary" label="Review photos" onPress={onReviewPhotos} />
            </View>
          </>
        )}
      </View>
    </ModalWindow>
  );
}

/** Goes on from the line where the last launch stopped. */
function useRotatingLine(isMoving: boolean): string {
  // Stopping clears only the timer and not this index, which is why the next launch goes on from
  // the same line.
  const [index, setIndex] = useState(0);
  useEffect(() => {
    if (!isMoving) return;
    // The updater takes the current index because this callback outlives many renders and would
    // otherwise keep adding to the index it first saw. After the last line, (3 + 1) % 4 gives 0.
    const timer = setInterval(() => setIndex((current) => (current + 1) % LINES.length), LINE_MS);
    return () => clearInterval(timer);
  }, [isMoving]);
  return LINES[index] ?? LINES[0];
}

/** A heart that beats while the profile is on its way. */
function HeartStage({ isMoving }: { isMoving: boolean }) {
  const { colors } = useAppTheme();
  // The hook has to stay on the left of the ||: on the right it would be skipped whenever the
  // heart rests, and the order of hooks would change between renders.
  const isStill = useReducedMotion() || !isMoving;
  const ring = [styles.ring, { borderColor: colors.accent }];
  return (
    <View aria-hidden style={styles.stage}>
      {!isStill && <Animated.View style={[ring, ringStyle]} />}
      {!isStill && <Animated.View style={[ring, lateRingStyle]} />}
      <Animated.View style={[styles.bubble, { backgroundColor: colors.accentSoft }, !isStill && pulseStyle]}>
        <Icon name={isMoving ? 'heart' : 'alert-circle'} size={44} color={isMoving ? colors.accent : colors.danger} />
      </Animated.View>
    </View>
  );
}

/**
 * Alternating runs the same 640 ms backwards, so a full beat out and back takes 1280 ms without a
 * jump.
 */
const pulseStyle = {
  animationName: { from: { transform: [{ scale: 1 }] }, to: { transform: [{ scale: 1.12 }] } },
  animationDuration: 640,
  animationDirection: 'alternate',
  animationIterationCount: 'infinite',
  animationTimingFunction: 'ease-in-out',
} as const;
/**
 * Opacity is 0 at both ends, so the leap from scale 1.75 back to 0.55 at each repeat can't be
 * seen.
 */
const ringStyle = {
  animationName: {
    from: { opacity: 0, transform: [{ scale: 0.55 }] },
    '15%': { opacity: 0.4, transform: [{ scale: 0.73 }] },
    to: { opacity: 0, transform: [{ scale: 1.75 }] },
  },
  animationDuration: 1800,
  animationIterationCount: 'infinite',
  animationTimingFunction: 'ease-out',
} as const;
/**
 * The delay is half of the 1800 ms cycle and applies only once, so this ring stays half a cycle
 * behind the first. Until it starts, the opacity of 0 in styles.ring keeps it hidden.
 */
const lateRingStyle = { ...ringStyle, animationDelay: 900 } as const;
const lineStyle = {
  animationName: { from: { opacity: 0 }, to: { opacity: 1 } },
  animationDuration: 320,
} as const;

/**
 * The rings are positioned absolutely so that they lie over each other behind the bubble and push
 * nothing aside. At full scale a ring is 130 × 1.75 = 227.5 wide, more than the 180 of the stage,
 * so clipping the stage would cut it.
 */
const styles = StyleSheet.create({
  screen: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: space.md, paddingHorizontal: GUTTER },
  stage: { width: 180, height: 180, alignItems: 'center', justifyContent: 'center' },
  ring: { position: 'absolute', width: 130, height: 130, borderRadius: 65, borderWidth: 1.5, opacity: 0 },
  bubble: { width: 96, height: 96, borderRadius: 48, alignItems: 'center', justifyContent: 'center' },
  title: { ...type.display, textAlign: 'center' },
  text: { ...type.body, maxWidth: 300, textAlign: 'center' },
  action: { marginTop: space.md, minWidth: 200 },
  choices: { flexDirection: 'row', gap: space.md },
});
