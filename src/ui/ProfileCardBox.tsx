/*
 * Draws one bordered, rounded surface around its children, with colours from the theme and spacing
 * from the tokens.
 */
import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { useAppTheme } from './ThemeProvider';
import { radius, space } from './tokens';

interface ProfileCardBoxProps {
  /**
   * Comes last in the style array, so a key given here replaces the same key of the box.
   */
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
}

/** The box that the cards under a profile's photos share. */
export function ProfileCardBox({ style, children }: ProfileCardBoxProps) {
  const { colors } = useAppTheme();
  return (
    <View style={[styles.box, { backgroundColor: colors.surface, borderColor: colors.border }, style]}>{children}</View>
  );
}

const styles = StyleSheet.create({
  box: {
    borderWidth: 1,
    borderRadius: radius.card,
    paddingHorizontal: space.xl,
    paddingTop: space.lg + 2,
    paddingBottom: space.xl,
  },
});
