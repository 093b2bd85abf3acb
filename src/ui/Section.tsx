import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { SectionLabel } from './SectionLabel';

/** Rows or fields under a title of their own. Who holds several keeps them apart. */
export function Section({ title, children }: { title: string; children: ReactNode }) {
  return (
    <View>
      <SectionLabel style={styles.title}>{title}</SectionLabel>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({ title: { marginTop: 0 } });
