import { LinearGradient } from 'expo-linear-gradient';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { Icon } from '../ui/Icon';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { space, type } from '../ui/tokens';

interface SelfieProgressProps {
  title: string;
  text: string;
}

/** The picture is taken, and the service looks at it. */
export function SelfieProgress({ title, text }: SelfieProgressProps) {
  const { colors } = useAppTheme();
  return (
    <LinearGradient colors={[colors.gradientStart, colors.gradientEnd]} style={styles.screen}>
      <SafeAreaView role="status" aria-live="polite" style={styles.middle}>
        <View style={styles.ring}>
          <ActivityIndicator aria-hidden size={RING} color={colors.accent} style={StyleSheet.absoluteFill} />
          <View style={[styles.shell, { backgroundColor: colors.accentSoft }]}>
            <Icon name="scan-outline" size={44} color={colors.accent} />
          </View>
        </View>
        <Text style={[styles.title, { color: colors.text }]}>{title}</Text>
        <Text style={[styles.text, { color: colors.textMuted }]}>{text}</Text>
      </SafeAreaView>
    </LinearGradient>
  );
}

const RING = 148;
const SHELL = 104;

const styles = StyleSheet.create({
  screen: { flex: 1 },
  middle: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: space.sm, padding: space.xxxl },
  ring: { width: RING, height: RING, alignItems: 'center', justifyContent: 'center', marginBottom: space.xl },
  shell: { width: SHELL, height: SHELL, borderRadius: SHELL / 2, alignItems: 'center', justifyContent: 'center' },
  title: { ...type.name, textAlign: 'center' },
  text: { ...type.body, maxWidth: 300, textAlign: 'center' },
});
