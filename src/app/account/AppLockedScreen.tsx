/*
 * Fills the screen while the app is locked and offers two ways out, unlocking and logging out.
 * Both go through appLock, and the progress is read from unlockBusy in shellState instead of local
 * state, so an unlock that was started elsewhere shows here as well.
 */
import { useEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useStore } from 'zustand';
import { subscribeToHardwareBack } from '../../device/hardwareBack';
import { StatusBar } from '../../device/statusBar';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import { useAppTheme } from '../../ui/ThemeProvider';
import { GUTTER, space, type } from '../../ui/tokens';
import { shellState } from '../shellState';
import { logOutFromLock, unlockApp } from './appLock';

const APP_LOCKED_TITLE = 'Livoza is locked';
const APP_LOCKED_BODY = 'Unlock with your fingerprint, face or screen lock to continue.';

export function AppLockedScreen() {
  const { colors, isDark } = useAppTheme();
  const insets = useSafeAreaInsets();
  // While this is set, Log out is disabled, so the member can't start it in the middle of an
  // unlock.
  const busy = useStore(shellState, ({ unlockBusy }) => unlockBusy);
  // By React Native's convention, true marks the back press as handled, so it doesn't lead away
  // from the lock. The arrow function returns the subscription's result to React as the cleanup
  // for unmounting.
  useEffect(() => subscribeToHardwareBack(() => true), []);
  return (
    <View
      aria-modal
      style={[
        styles.screen,
        { backgroundColor: colors.background, paddingTop: insets.top, paddingBottom: insets.bottom + space.xl },
      ]}
    >
      <StatusBar style={isDark ? 'light' : 'dark'} />
      <View style={styles.middle}>
        <View style={[styles.plate, { backgroundColor: colors.accentSoft }]}>
          <Icon name="lock-closed" size={36} color={colors.accent} />
        </View>
        <Text accessibilityRole="header" style={[type.title, styles.text, { color: colors.text }]}>
          {APP_LOCKED_TITLE}
        </Text>
        <Text style={[type.body, styles.text, { color: colors.textMuted }]}>{APP_LOCKED_BODY}</Text>
      </View>
      <Button label="Unlock" loading={busy} onPress={() => void unlockApp()} />
      <Button label="Log out" variant="ghost" disabled={busy} onPress={() => void logOutFromLock()} />
    </View>
  );
}

/**
 * The plate's radius of 44 is half its width and height of 88, which makes it a circle.
 */
const styles = StyleSheet.create({
  screen: { flex: 1, gap: space.sm, paddingHorizontal: GUTTER },
  middle: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: space.md },
  plate: {
    width: 88,
    height: 88,
    marginBottom: space.md,
    borderRadius: 44,
    alignItems: 'center',
    justifyContent: 'center',
  },
  text: { textAlign: 'center', maxWidth: 320 },
});
