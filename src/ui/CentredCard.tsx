/*
 * Lays a card in the middle of its parent, above a pressable layer that fills the whole area with
 * the scrim colour. The card is drawn after that layer and so lies on top of it: a press beside
 * the card calls `onClose`, one on the card doesn't.
 */
import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { Pressable } from './Pressable';
import { useAppTheme } from './ThemeProvider';
import { elevation, space } from './tokens';

interface CentredCardProps {
  /** A tap beside the card. */
  onClose: () => void;
  /**
   * Comes last in the card's style list, so it can override the gap and the background.
   */
  style: StyleProp<ViewStyle>;
  children: ReactNode;
}

/** What a modal window shows in the middle of the darkened screen. */
export function CentredCard({ onClose, style, children }: CentredCardProps) {
  const { colors } = useAppTheme();
  return (
    <View style={styles.screen}>
      <Pressable
        accessible={false}
        tabIndex={-1}
        onPress={onClose}
        style={[StyleSheet.absoluteFill, { backgroundColor: colors.scrim }]}
      />
      <View style={[styles.card, { backgroundColor: colors.surfaceElevated }, style]}>{children}</View>
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  card: { gap: space.sm, ...elevation.float },
});
