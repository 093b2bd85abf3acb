import type { GoogleSignIn } from './googleSignInTypes';
import { logToPhone, steering } from './steering';

export const hasGoogleNativeModule = (): boolean => steering.google.installed;

const browserSignIn: GoogleSignIn = {
  codes: { cancelled: 'cancelled', inProgress: 'in progress', noPlayServices: 'no play services' },
  configure: () => logToPhone('google configured'),
  async checkPlayServices() {
    if (steering.google.failure) throw Object.assign(new Error(), steering.google.failure);
  },
  forgetAccount: async () => logToPhone('google account forgotten'),
  chooseAccount: async () => steering.google.account,
  getIdToken: async () => null,
};

export const loadGoogleSignIn = async (): Promise<GoogleSignIn | null> =>
  steering.google.installed ? browserSignIn : null;
