/*
 * Fills the screen with a celebration: a photo that fades into a dark ground, a badge that pops
 * in, and words and buttons that rise after it. CelebrationOverlay decides whether the window
 * exists and gives Moment a key; a new key mounts a new Moment, which starts the haptic and the
 * animation again. Two shared values running from 0 to 1 drive all the movement.
 */
import { LinearGradient } from 'expo-linear-gradient';
import { type ReactNode, useEffect, useLayoutEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import Animated, {
  Easing,
  ReduceMotion,
  useAnimatedStyle,
  useSharedValue,
  withDelay,
  withSpring,
  withTiming,
} from 'react-native-reanimated';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { CachedImage } from '../media/CachedImage';
import { haptic } from './haptic';
import { Icon, type IconName } from './Icon';
import { ModalWindow } from './ModalWindow';
import { useOpenSheet } from './openSheets';
import { PressableScale } from './PressableScale';
import { Text } from './Text';
import { holdTaps } from './tapGuard';
import { control, radius, space, type } from './tokens';
import { isMotionReduced } from './useReducedMotion';
import { useIsShort } from './useRoom';

/**
 * The screen's background and also the last colour of SHADE. The two have to match, or the photo's
 * lower edge would show.
 */
const PLUM = '#1A0F1A';
const ACCENT = '#B366B3';
const WARM_WHITE = '#FFF8EE';
/**
 * How far below their place the words and buttons start.
 */
const RISE = 14;

/**
 * Title and photo together make the key of the moment. One that differs only in `eyebrow` or
 * `body` changes the words in place, without a new animation.
 */
export interface Celebration {
  eyebrow: string;
  title: string;
  body: string;
  photoUrl?: string | null;
}

interface CelebrationOverlayProps {
  /** Another one starts the moment anew; none takes it away. */
  celebration: Celebration | null;
  icon: { name: IconName; size: number };
  /**
   * Answers the window's close request only; the buttons in `children` need their own handlers.
   */
  onBack: () => void;
  /** The buttons, below the words. */
  children: ReactNode;
}

/** A moment that fills the screen, over whatever is open. Its colours are the same in both themes. */
export function CelebrationOverlay({ celebration, onBack, ...rest }: CelebrationOverlayProps) {
  // Stands before the early return because React needs the same hooks in each render; it is told
  // of the closed state too.
  useOpenSheet(celebration !== null);
  if (!celebration) return null;
  return (
    <ModalWindow transparent animationType="fade" onRequestClose={onBack}>
      <Moment key={`${celebration.title} ${celebration.photoUrl}`} celebration={celebration} {...rest} />
    </ModalWindow>
  );
}

function Moment({
  celebration,
  icon,
  children,
}: Omit<CelebrationOverlayProps, 'onBack'> & { celebration: Celebration }) {
  const insets = useSafeAreaInsets();
  const isShort = useIsShort();
  // The photo's share of the screen height, used for the gradient as well. At 0.74 the stops are
  // 0, 0.28, 0.56 and 0.74, so the shade is solid exactly where the photo ends.
  const photoShare = isShort ? 0.6 : 0.74;
  // `badge` drives the badge; `copy` drives both the words and the buttons.
  const badge = useSharedValue(0);
  const copy = useSharedValue(0);

  // Also when another one takes its place.
  useLayoutEffect(holdTaps, []);
  useEffect(() => {
    haptic.success();
    // With reduced motion both values jump to their end. Without this the content would stay at
    // its starting values, the words and buttons invisible.
    if (isMotionReduced()) {
      badge.set(1);
      copy.set(1);
      return;
    }
    // The choice has been made above, so Reanimated is told not to apply its own reduced-motion
    // check to the delays and the animations inside them.
    const reduceMotion = ReduceMotion.Never;
    // This spring is lightly damped and passes 1 before it settles, which makes the badge swell
    // for a moment.
    badge.set(withDelay(120, withSpring(1, { damping: 9, stiffness: 160, mass: 0.7, reduceMotion }), reduceMotion));
    const rise = withTiming(1, { duration: 320, easing: Easing.out(Easing.cubic), reduceMotion });
    // Starts 140 ms after the badge and is done at 580 ms.
    copy.set(withDelay(260, rise, reduceMotion));
  }, [badge, copy]);

  // Opacity is full once the value reaches about 0.71, while the scale is still near 0.83. The cap
  // is needed because of the factor 1.4 and the spring's overshoot.
  const popped = useAnimatedStyle(() => ({
    opacity: Math.min(1, 1.4 * badge.get()),
    transform: [{ scale: 0.4 + 0.6 * badge.get() }],
  }));
  // Halfway, the content is half visible and 7 below its place.
  const risen = useAnimatedStyle(() => ({
    opacity: copy.get(),
    transform: [{ translateY: (1 - copy.get()) * RISE }],
  }));
  const { eyebrow, title, body, photoUrl } = celebration;
  return (
    <View aria-modal accessibilityViewIsModal style={styles.screen}>
      {photoUrl && (
        <CachedImage
          uri={photoUrl}
          cachePolicy="memory-disk"
          contentFit="cover"
          transition={200}
          style={[styles.photo, { height: `${photoShare * 100}%` }]}
        />
      )}
      <LinearGradient
        colors={SHADE}
        locations={[0, 0.38 * photoShare, 0.76 * photoShare, photoShare]}
        style={StyleSheet.absoluteFill}
      />
      <View
        style={[
          styles.content,
          { paddingTop: insets.top + space.xxl, paddingBottom: Math.max(insets.bottom, space.lg) + space.lg },
        ]}
      >
        <Animated.View style={[styles.badge, isShort && styles.shortBadge, popped]}>
          <Icon name={icon.name} size={isShort ? icon.size * 0.7 : icon.size} color="#FFFFFF" />
        </Animated.View>
        <Animated.View style={risen}>
          <Text style={styles.eyebrow}>{eyebrow}</Text>
          <Text role="heading" style={[styles.title, isShort && styles.shortTitle]}>
            {title}
          </Text>
          <Text style={styles.body}>{body}</Text>
        </Animated.View>
        <Animated.View style={[styles.buttons, risen]}>{children}</Animated.View>
      </View>
    </View>
  );
}

interface CelebrationButtonProps {
  label: string;
  onPress: () => void;
  /**
   * A translucent fill with a thin outline, for the choice that should stand back.
   */
  quiet?: boolean;
}

/**
 * Meant for the overlay's `children`: its colours are fixed for the dark ground and don't follow
 * the theme.
 */
export const CelebrationButton = ({ label, onPress, quiet = false }: CelebrationButtonProps) => (
  <PressableScale
    accessibilityRole="button"
    aria-label={label}
    onPress={onPress}
    style={[styles.button, quiet && styles.quietButton]}
  >
    <Text style={styles.buttonLabel}>{label}</Text>
  </PressableScale>
);

/** The photo ends high enough that the words don't lie on the face, and fades into the ground before it does. */
const SHADE = ['rgba(26,15,26,0.5)', 'rgba(26,15,26,0.08)', 'rgba(26,15,26,0.72)', PLUM] as const;

/**
 * The content is aligned to the bottom, so longer words grow upwards over the photo. The short
 * variants change only sizes and spacing and have to come after their base style to take effect.
 */
const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: PLUM },
  photo: { position: 'absolute', top: 0, left: 0, right: 0 },
  content: { flex: 1, justifyContent: 'flex-end', paddingHorizontal: space.xxl },
  badge: {
    width: 64,
    height: 64,
    marginBottom: 18,
    borderRadius: 32,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: ACCENT,
  },
  shortBadge: { width: 44, height: 44, marginBottom: space.md, borderRadius: 22 },
  eyebrow: { ...type.eyebrow, letterSpacing: 2, color: '#F0D08A' },
  title: { ...type.display, marginTop: space.sm, fontSize: 42, lineHeight: 47, color: WARM_WHITE },
  shortTitle: { fontSize: 32, lineHeight: 36 },
  body: { ...type.body, marginTop: 10, fontSize: 16, lineHeight: 23, color: WARM_WHITE, opacity: 0.86 },
  buttons: { gap: 10, marginTop: 28 },
  button: {
    minHeight: control.height,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.control,
    backgroundColor: ACCENT,
  },
  quietButton: {
    borderWidth: 1,
    borderColor: 'rgba(255,255,255,0.26)',
    backgroundColor: 'rgba(255,255,255,0.14)',
  },
  buttonLabel: { ...type.button, color: '#FFFFFF' },
});
