import type { ReactNode } from 'react';
import { ScrollView, StyleSheet } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { GUTTER, space } from './tokens';

interface PageScrollProps {
  /** The room between the page's parts; sections stand further apart than cards. */
  gap?: number;
  children: ReactNode;
}

/** The part of a screen below its bar, for what is only read and pressed. */
export function PageScroll({ gap = space.lg, children }: PageScrollProps) {
  const { bottom } = useSafeAreaInsets();
  return (
    <ScrollView
      showsVerticalScrollIndicator={false}
      contentContainerStyle={[styles.content, { gap, paddingBottom: bottom + space.xxxl }]}
    >
      {children}
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  content: { flexGrow: 1, paddingHorizontal: GUTTER, paddingTop: space.sm },
});
