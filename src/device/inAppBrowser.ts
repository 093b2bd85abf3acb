import { openBrowserAsync } from 'expo-web-browser';
import { Linking } from 'react-native';
import { getAppState, subscribeToAppState } from './appState';

/** How long the browser takes at most to lie over the app, unless both share the screen. */
const OPENS_WITHIN_MS = 5000;

/** Resolves when the member is back in the app; rejects when the page can't be opened. */
export async function openInAppBrowser(url: string): Promise<void> {
  // In a task of its own, from which closing the page leads back here. In the app's task, the page would be gone once
  // the member looks up a bank's code and comes back by the app's icon. Any other browser is better than none.
  await openBrowserAsync(url, { createTask: true, useProxyActivity: true, showTitle: true }).catch(() =>
    Linking.openURL(url),
  );
  await new Promise<void>((resolve) => {
    let hasLeft = getAppState() !== 'active';
    const finish = () => {
      clearTimeout(timer);
      unsubscribe();
      resolve();
    };
    const unsubscribe = subscribeToAppState((state) => {
      if (state !== 'active') hasLeft = true;
      else if (hasLeft) finish();
    });
    // Side by side with the app, the browser never sends the member back.
    const timer = setTimeout(() => {
      if (!hasLeft) finish();
    }, OPENS_WITHIN_MS);
  });
}
