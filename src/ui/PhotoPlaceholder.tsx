import { LinearGradient } from 'expo-linear-gradient';
import type { ReactNode } from 'react';
import { StyleSheet } from 'react-native';

export type GradientColors = readonly [string, string];

interface PhotoPlaceholderProps {
  colors: GradientColors;
  children: ReactNode;
}

/** What fills the frame while there is no photo to see. */
export const PhotoPlaceholder = ({ colors, children }: PhotoPlaceholderProps) => (
  <LinearGradient colors={colors} start={{ x: 0, y: 0 }} end={{ x: 1, y: 1 }} style={styles.fill}>
    {children}
  </LinearGradient>
);

const styles = StyleSheet.create({
  fill: { ...StyleSheet.absoluteFill, alignItems: 'center', justifyContent: 'center' },
});
