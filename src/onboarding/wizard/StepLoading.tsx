import { ActivityIndicator, StyleSheet } from 'react-native';
import { useAppTheme } from '../../ui/ThemeProvider';

/** Stands where the question will, while the service is asked for it. */
export function StepLoading() {
  const { colors } = useAppTheme();
  return <ActivityIndicator accessibilityLabel="Loading" size="large" color={colors.accent} style={styles.spinner} />;
}

const styles = StyleSheet.create({ spinner: { height: 240 } });
