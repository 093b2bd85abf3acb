export async function keepSplashScreen(): Promise<void> {}

/** The page shows its splash before any code runs. */
export const hideSplashScreen = (): void => document.getElementById('splash')?.remove();
