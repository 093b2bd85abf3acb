/** A signed-in member for tests, and a service that answers when the test says so. */
import type { UserProfile } from '../services/profileRecords';
import { makeSession, playService, reply } from '../services/scriptedService';
import type { JsonRecord } from '../services/session';
import { clearSession, saveSession } from '../services/sessionStore';
import { emptyUserProfile, saveUserProfile } from '../services/userProfileStore';
import { resetCompletedProfileSync } from './ownProfile/completedProfileSync';
import { getShell, restartShell, setShell, showProfile } from './shellState';

export const RUDO = 'rudo@x.example';

/** Nothing is missing from it. */
export const finishedProfile = (changes: Partial<UserProfile> = {}): UserProfile => ({
  ...emptyUserProfile(RUDO),
  name: 'Rudo',
  dob: '1998-02-03',
  gender: 'Woman',
  heightCm: 168,
  datingPrefs: ['Men'],
  locationPermission: 'denied',
  relationshipType: 'Monogamy',
  ethnicity: ['Shona'],
  children: 'None',
  familyPlans: 'Open',
  religion: 'Christian',
  drinking: 'Never',
  intent: 'Long-term',
  bio: 'Baker of bread',
  interests: ['Baking', 'Chess', 'Running'],
  photos: ['https://media/1.jpg', 'https://media/2.jpg'],
  prompts: [{ question: 'Sundays', answer: 'Slow' }],
  hasCompletedOnboarding: true,
  profileStatus: 'active',
  ...changes,
});

export async function signInMember(profile: UserProfile): Promise<void> {
  await clearSession();
  localStorage.clear();
  resetCompletedProfileSync();
  const session = makeSession(profile.accountKey);
  await saveSession(session);
  restartShell();
  setShell({ booting: false, signedIn: true, session });
  showProfile(profile);
  await saveUserProfile(profile.accountKey, profile);
}

/** What a sign-out does before its first wait. */
export const beginSignOut = (): void => setShell({ signingOut: true, authGeneration: getShell().authGeneration + 1 });

export const settle = (): Promise<void> => new Promise((resolve) => setTimeout(resolve, 20));

interface HeldCall {
  route: string;
  body: JsonRecord;
  answer: (status: number, body?: unknown) => Promise<void>;
}

export interface HeldService {
  /** The oldest unanswered call of a route such as "PUT /profiles/me", as soon as there is one. */
  next: (route: string) => Promise<HeldCall>;
  /** The routes of the unanswered calls. */
  waiting: () => Promise<string[]>;
}

export function holdService(): HeldService {
  const calls: HeldCall[] = [];
  playService(
    ({ method, path, body }) =>
      new Promise((resolve) => {
        calls.push({
          route: `${method} ${path}`,
          body: typeof body === 'string' ? JSON.parse(body) : {},
          answer: async (status, answered) => {
            resolve(reply(status, answered));
            await settle();
          },
        });
      }),
  );
  return {
    async next(route) {
      for (let tries = 0; tries < 50; tries += 1) {
        const index = calls.findIndex((call) => call.route === route);
        const [call] = index < 0 ? [] : calls.splice(index, 1);
        if (call) return call;
        await settle();
      }
      throw new Error(`Nobody asked for ${route}, but for: ${calls.map((call) => call.route).join(', ')}`);
    },
    async waiting() {
      await settle();
      return calls.map(({ route }) => route);
    },
  };
}
