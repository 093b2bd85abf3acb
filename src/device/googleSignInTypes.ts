export interface GoogleAccount {
  idToken: string | null;
  email: string;
  name: string | null;
  givenName: string | null;
  familyName: string | null;
}

/** The system's Google sign-in. Its failures carry a code, some of them one of `codes`. */
export interface GoogleSignIn {
  codes: { cancelled: string; inProgress: string; noPlayServices: string };
  configure(webClientId: string): void;
  /** Rejects when Play services are missing or old, after offering their update. */
  checkPlayServices(): Promise<void>;
  forgetAccount(): Promise<void>;
  /** Null when the member closed the account chooser. */
  chooseAccount(): Promise<GoogleAccount | null>;
  getIdToken(): Promise<string | null>;
}
