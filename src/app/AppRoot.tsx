import Ionicons from '@expo/vector-icons/Ionicons';
import { NavigationContainer } from '@react-navigation/native';
import { useFonts } from 'expo-font';
import { useEffect } from 'react';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import { useStore } from 'zustand';
import { hideSplashScreen, keepSplashScreen } from '../device/splash';
import { BRAND_FONT_ASSETS } from '../ui/fonts';
import { ThemeProvider } from '../ui/ThemeProvider';
import { MainTabs } from './MainTabs';
import { memberSession, restoreSession } from './memberSession';
import { SignInScreen } from './SignInScreen';

keepSplashScreen().catch(() => {});

export function AppRoot() {
  const state = useStore(memberSession);
  const [fontsLoaded, fontError] = useFonts({ ...BRAND_FONT_ASSETS, ...Ionicons.font });
  const ready = state.phase !== 'starting' && (fontsLoaded || fontError !== null);

  useEffect(() => void restoreSession(), []);
  useEffect(() => {
    if (ready) hideSplashScreen();
  }, [ready]);

  if (!ready) return null;
  return (
    <SafeAreaProvider>
      <ThemeProvider>
        {state.phase === 'signedIn' ? (
          <NavigationContainer>
            <MainTabs session={state.session} />
          </NavigationContainer>
        ) : (
          <SignInScreen />
        )}
      </ThemeProvider>
    </SafeAreaProvider>
  );
}
