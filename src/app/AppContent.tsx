import Ionicons from '@expo/vector-icons/Ionicons';
import { DarkTheme, DefaultTheme, NavigationContainer, type Theme } from '@react-navigation/native';
import { useFonts } from 'expo-font';
import { useDeferredValue, useEffect, useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { useStore } from 'zustand';
import { hideSplashScreen } from '../device/splash';
import { StatusBar } from '../device/statusBar';
import { BRAND_FONT_ASSETS } from '../ui/fonts';
import { AppCovered, ModalWindow } from '../ui/ModalWindow';
import { useAppTheme } from '../ui/ThemeProvider';
import type { AppTheme } from '../ui/themes';
import { AppLockedScreen } from './account/AppLockedScreen';
import { GateScreen } from './account/GateScreen';
import { selectGate } from './account/gates';
import { startDuties } from './duties/duties';
import { navigationRef, openRouteNames, subscribeToRouteChanges } from './navigation/navigationRef';
import { PromptLayer } from './navigation/PromptLayer';
import { getShell, restartShell, setShell, shellState } from './shellState';
import { bootstrap } from './start/bootstrap';
import { UpdateOnOpen } from './updates/UpdateOnOpen';

/** An icon font that never comes must not keep the member out. */
const FONT_WAIT_MS = 4_000;
const SPLASH_WAIT_MS = 2_000;

/** The splash goes once in a run of the app: a tree that mounts afresh after a crash finds none over it. */
let isSplashGone = false;

function removeSplash(): void {
  hideSplashScreen();
  isSplashGone = true;
}

function useElapsed(milliseconds: number): boolean {
  const [elapsed, setElapsed] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setElapsed(true), milliseconds);
    return () => clearTimeout(timer);
  }, [milliseconds]);
  return elapsed;
}

let endEarlier = () => {};

/**
 * Starts the app for the tree that has just mounted. It needn't be the first one: after a change of the font size, say,
 * Android makes a new window while this code goes on, and only then lets go of the old one.
 */
function begin(): () => void {
  endEarlier();
  restartShell();
  const stopDuties = startDuties();
  let hasEnded = false;
  endEarlier = () => {
    if (!hasEnded) stopDuties();
    hasEnded = true;
  };
  void bootstrap();
  return endEarlier;
}

export function AppContent() {
  const theme = useAppTheme();
  const gate = useStore(shellState, (state) => selectGate(state).kind);
  const appLocked = useStore(shellState, (state) => state.appLocked);
  const isLeaving = useStore(
    shellState,
    ({ signedIn, signingOut, sendingLastChanges }) => signedIn && (signingOut || sendingLastChanges),
  );
  const [fontsLoaded, fontError] = useFonts({ ...BRAND_FONT_ASSETS, ...Ionicons.font });
  const fontWaitOver = useElapsed(FONT_WAIT_MS);
  const splashWaitOver = useElapsed(SPLASH_WAIT_MS);
  const fontsReady = fontsLoaded || fontError !== null || fontWaitOver;
  // What an earlier tree knew of the member must not show before the start has asked for their unlock.
  const [hasBegun, setHasBegun] = useState(() => getShell().booting);
  const ready = hasBegun && gate !== 'starting' && fontsReady;
  // The prompts' code and first drawing must not hold up the first screen.
  const mayPrompt = useDeferredValue(ready);
  const [isCovered, setIsCovered] = useState(() => !isSplashGone);

  useEffect(() => {
    const end = begin();
    setHasBegun(true);
    return end;
  }, []);
  useEffect(() => {
    if (!ready && !splashWaitOver) return;
    removeSplash();
    setIsCovered(false);
  }, [ready, splashWaitOver]);

  if (!ready) return isCovered ? null : <Spinner />;
  if (gate === 'locked') return <AppLockedScreen />;
  return (
    <>
      <UpdateOnOpen getRouteNames={openRouteNames} subscribeToRouteChanges={subscribeToRouteChanges} />
      <AppCovered value={appLocked || isLeaving}>
        <NavigationContainer
          // A container hands its screens on to the next stack, which would then begin with one that both have.
          key={gate}
          ref={navigationRef}
          theme={navigationTheme(theme)}
          onReady={() => setShell({ navigationReady: true })}
        >
          <GateStatusBar />
          <GateScreen />
        </NavigationContainer>
        {mayPrompt && <PromptLayer />}
      </AppCovered>
      {isLeaving && <Spinner />}
      {appLocked && (
        <ModalWindow animationType="fade" onRequestClose={() => {}}>
          <AppLockedScreen />
        </ModalWindow>
      )}
    </>
  );
}

/** Lies over everything: while a member is leaving, the screens under it must not be used any more. */
function Spinner() {
  const { colors } = useAppTheme();
  return (
    <View style={[styles.spinner, { backgroundColor: colors.background }]}>
      <ActivityIndicator accessibilityLabel="Loading" size="large" color={colors.accent} />
    </View>
  );
}

/** The status bar, whose signs are dark in both themes until the member is in. */
function GateStatusBar() {
  const { isDark } = useAppTheme();
  const isIn = useStore(shellState, (state) => ['main', 'suspended'].includes(selectGate(state).kind));
  return <StatusBar style={isDark && isIn ? 'light' : 'dark'} />;
}

function navigationTheme({ isDark, colors }: AppTheme): Theme {
  const base = isDark ? DarkTheme : DefaultTheme;
  return {
    ...base,
    colors: {
      ...base.colors,
      primary: colors.accent,
      notification: colors.accent,
      background: colors.background,
      card: colors.background,
      text: colors.text,
      border: colors.border,
    },
  };
}

const styles = StyleSheet.create({
  spinner: { ...StyleSheet.absoluteFill, alignItems: 'center', justifyContent: 'center' },
});
