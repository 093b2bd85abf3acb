/*
 * Fills its parent with the theme's background and puts a header above the children. The top inset
 * is padding on the coloured view, so the colour reaches the upper edge while the header starts
 * below it. The bottom inset is left to the children.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { ScreenHeader, type ScreenHeaderProps } from './ScreenHeader';
import { useAppTheme } from './ThemeProvider';

interface HeadedScreenProps extends Pick<ScreenHeaderProps, 'title' | 'icon' | 'onBack' | 'right'> {
  children: ReactNode;
}

/** A screen under a bar of its own. */
export function HeadedScreen({ children, ...header }: HeadedScreenProps) {
  const { colors } = useAppTheme();
  const { top } = useSafeAreaInsets();
  return (
    <View style={[styles.screen, { paddingTop: top, backgroundColor: colors.background }]}>
      <ScreenHeader {...header} />
      {children}
    </View>
  );
}

const styles = StyleSheet.create({ screen: { flex: 1 } });
