import { TurboModuleRegistry } from 'react-native';
import type { GoogleSignIn } from './googleSignInTypes';

/** False in a build without the module, such as the toolchain's generic development client. */
export const hasGoogleNativeModule = (): boolean => TurboModuleRegistry.get('RNGoogleSignin') !== null;

/** Null in a build without the module, which can't even evaluate the library. */
export async function loadGoogleSignIn(): Promise<GoogleSignIn | null> {
  if (!hasGoogleNativeModule()) return null;
  const { GoogleSignin, statusCodes } = await import('@react-native-google-signin/google-signin');
  return {
    codes: {
      cancelled: statusCodes.SIGN_IN_CANCELLED,
      inProgress: statusCodes.IN_PROGRESS,
      noPlayServices: statusCodes.PLAY_SERVICES_NOT_AVAILABLE,
    },
    configure: (webClientId) => GoogleSignin.configure({ webClientId }),
    async checkPlayServices() {
      await GoogleSignin.hasPlayServices({ showPlayServicesUpdateDialog: true });
    },
    async forgetAccount() {
      await GoogleSignin.signOut();
    },
    async chooseAccount() {
      const response = await GoogleSignin.signIn();
      return response.type === 'success' ? { ...response.data.user, idToken: response.data.idToken } : null;
    },
    getIdToken: async () => (await GoogleSignin.getTokens()).idToken || null,
  };
}
