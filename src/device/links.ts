import { Linking } from 'react-native';

/** The link that opened the app, if one did. */
export const getLaunchUrl = (): Promise<string | null> => Linking.getInitialURL();

/** Links that reach the app while it runs. */
export function subscribeToUrls(listener: (url: string) => void): () => void {
  const subscription = Linking.addEventListener('url', ({ url }) => listener(url));
  return () => subscription.remove();
}

/** Hands an address to the system; rejects when nothing can open it. */
export const openUrl = async (url: string): Promise<void> => {
  await Linking.openURL(url);
};

/** The app's own page in the system settings. */
export const openAppSettings = (): Promise<void> => Linking.openSettings();
