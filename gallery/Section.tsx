import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { SectionLabel } from '../src/ui/SectionLabel';
import { GUTTER, space } from '../src/ui/tokens';

export const Shelf = ({ children }: { children: ReactNode }) => <View style={styles.shelf}>{children}</View>;

interface SectionProps {
  title: string;
  /** Side by side, wrapping, instead of one under the other. */
  inline?: boolean;
  children: ReactNode;
}

export const Section = ({ title, inline = false, children }: SectionProps) => (
  <View>
    <SectionLabel>{title}</SectionLabel>
    <View style={[styles.items, inline && styles.inline]}>{children}</View>
  </View>
);

const styles = StyleSheet.create({
  shelf: { paddingHorizontal: GUTTER, paddingBottom: space.xxxl },
  items: { gap: space.md },
  inline: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center' },
});
