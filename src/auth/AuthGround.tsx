import { LinearGradient } from 'expo-linear-gradient';
import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, type ViewProps, type ViewStyle } from 'react-native';
import { KeyboardFooter } from '../ui/KeyboardFooter';
import { useAppTheme } from '../ui/ThemeProvider';
import { space } from '../ui/tokens';
import { useKeyboardVisible } from '../ui/useKeyboardVisible';

/** Fills the screen. */
export function AuthGround({ children }: { children: ReactNode }) {
  const { isDark, colors } = useAppTheme();
  return (
    <LinearGradient colors={[colors.gradientStart, colors.gradientEnd]} style={styles.screen}>
      <LinearGradient
        // Gold on black is olive.
        colors={[isDark ? colors.accentSoft : `${colors.gold}26`, `${colors.accent}1A`, `${colors.accent}00`]}
        // Ends above the middle: on it, the small links further down would be hard to read. From corner to corner, for the
        // browser only takes the direction from the two points.
        locations={[0, 0.22, 0.45]}
        start={{ x: 1, y: 0 }}
        end={{ x: 0, y: 1 }}
        style={StyleSheet.absoluteFill}
      />
      {children}
    </LinearGradient>
  );
}

interface AuthFooterProps extends ViewProps {
  /** Where something else lies right above the footer. */
  fadeStyle?: StyleProp<ViewStyle>;
}

/** The way on, on that ground: what scrolls fades out above it instead of being cut. */
export function AuthFooter({ fadeStyle, style, children, ...rest }: AuthFooterProps) {
  const { colors } = useAppTheme();
  const isTyping = useKeyboardVisible();
  return (
    <KeyboardFooter {...rest} style={[{ backgroundColor: colors.gradientEnd }, style]}>
      <LinearGradient
        colors={[`${colors.gradientEnd}00`, colors.gradientEnd]}
        style={[styles.fade, isTyping && styles.lowFade, fadeStyle]}
      />
      {children}
    </KeyboardFooter>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  fade: { position: 'absolute', top: -space.xxl, left: 0, right: 0, height: space.xxl, pointerEvents: 'none' },
  lowFade: { top: -space.sm, height: space.sm },
});
