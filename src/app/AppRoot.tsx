/*
 * Starts the app and builds its outermost tree. moduleStart runs as the module loads, before React
 * draws anything from here; the root then reads the lock flag from shellState and passes it to the
 * song player. The keyboard, theme, song and banner parts sit inside ErrorCatcher, so an error in
 * one of them while drawing ends in its fallback.
 */
import { StyleSheet, useWindowDimensions } from 'react-native';
import { GestureHandlerRootView } from 'react-native-gesture-handler';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import { useStore } from 'zustand';
import { crashReporting } from '../device/crashReporting';
import { KeyboardProvider } from '../device/KeyboardProvider';
import { SongPlayerProvider } from '../song/SongPlayerProvider';
import { MAX_FONT_SCALE } from '../ui/fonts';
import { OfflineBanner } from '../ui/OfflineBanner';
import { ThemeProvider } from '../ui/ThemeProvider';
import { AppContent } from './AppContent';
import { ErrorCatcher } from './ErrorCatcher';
import { shellState } from './shellState';
import { moduleStart } from './start/moduleStart';
import { noteUpdateTouch } from './updates/appUpdater';

moduleStart();

export const AppRoot = crashReporting.wrapRoot(function AppRoot() {
  const locked = useStore(shellState, (state) => state.appLocked);
  // ErrorCatcher's key depends on this scale: crossing MAX_FONT_SCALE turns it from "false" to
  // "true" and mounts everything below anew, while a change on one side of the limit keeps the
  // tree and its state.
  const { fontScale } = useWindowDimensions();
  return (
    <GestureHandlerRootView style={styles.root} onTouchStart={noteUpdateTouch}>
      <SafeAreaProvider>
        {/* Every text asks when it is drawn whether the phone enlarges letters. */}
        <ErrorCatcher key={String(fontScale > MAX_FONT_SCALE)}>
          <KeyboardProvider>
            <ThemeProvider>
              <SongPlayerProvider locked={locked}>
                <AppContent />
              </SongPlayerProvider>
              <OfflineBanner />
            </ThemeProvider>
          </KeyboardProvider>
        </ErrorCatcher>
      </SafeAreaProvider>
    </GestureHandlerRootView>
  );
});

const styles = StyleSheet.create({ root: { flex: 1 } });
