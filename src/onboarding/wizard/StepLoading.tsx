import { StyleSheet } from 'react-native';
import { LoadingSpinner } from '../../ui/LoadingSpinner';
import { useAppTheme } from '../../ui/ThemeProvider';

/** Stands where the question will, while the service is asked for it. */
export function StepLoading() {
  const { colors } = useAppTheme();
  return <LoadingSpinner accessibilityLabel="Loading" size="large" color={colors.accent} style={styles.spinner} />;
}

const styles = StyleSheet.create({ spinner: { height: 240 } });
