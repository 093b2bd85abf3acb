import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { FormScroll } from './FormScroll';
import { ScreenHeader } from './ScreenHeader';
import { useAppTheme } from './ThemeProvider';

interface FormScreenProps {
  title: string;
  onBack: () => void;
  children: ReactNode;
}

/** A screen with something to fill in, under a bar of its own. */
export function FormScreen({ title, onBack, children }: FormScreenProps) {
  const { colors } = useAppTheme();
  const { top } = useSafeAreaInsets();
  return (
    <View style={[styles.screen, { paddingTop: top, backgroundColor: colors.background }]}>
      <ScreenHeader title={title} onBack={onBack} />
      <FormScroll>{children}</FormScroll>
    </View>
  );
}

const styles = StyleSheet.create({ screen: { flex: 1 } });
