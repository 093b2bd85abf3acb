/*
 * Keeps the splash screen up until the app itself hides it.
 */
import * as SplashScreen from 'expo-splash-screen';

export const keepSplashScreen = async (): Promise<void> => {
  await SplashScreen.preventAutoHideAsync();
};

export const hideSplashScreen = (): void => SplashScreen.hide();
