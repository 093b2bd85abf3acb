import { NavigationRouteContext } from '@react-navigation/native';
import { use } from 'react';
import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { Button } from '../../ui/Button';
import { Text } from '../../ui/Text';
import { useAppTheme } from '../../ui/ThemeProvider';
import { GUTTER, space, type } from '../../ui/tokens';

/** Stands where a screen is still to come, with that screen's properties, and keeps the way out open. */
export function UnbuiltScreen(props: object) {
  /** A gate has no route and brings its name. */
  const { name, onLogout, onExit = onLogout } = props as { name?: string; onLogout?: () => void; onExit?: () => void };
  const { colors } = useAppTheme();
  const insets = useSafeAreaInsets();
  const route = use(NavigationRouteContext);
  return (
    <View
      style={[
        styles.screen,
        { backgroundColor: colors.background, paddingTop: insets.top, paddingBottom: insets.bottom },
      ]}
    >
      <Text accessibilityRole="header" style={[type.title, { color: colors.text }]}>
        {name ?? route?.name}
      </Text>
      <Text style={[type.body, styles.line, { color: colors.textMuted }]}>This screen is still being built.</Text>
      {onExit && <Button label="Log out" variant="ghost" onPress={onExit} />}
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: space.md, paddingHorizontal: GUTTER },
  line: { textAlign: 'center' },
});
