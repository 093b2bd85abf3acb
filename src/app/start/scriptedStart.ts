/** A phone that a member has used before, and a service that answers by route, for tests. */

import { RUDO } from '../../answers/scriptedProfile';
import { startPhoneWith } from '../../device/scriptedDatabase';
import type { JsonRecord } from '../../services/jsonRecord';
import type { UserProfile } from '../../services/profileRecords';
import { makeSession, playService, reply } from '../../services/requests/scriptedService';
import { saveDataOwner } from '../../services/session/dataOwner';
import type { AuthSession } from '../../services/session/session';
import { clearSession, saveSession } from '../../services/session/sessionStore';
import { saveUserProfile } from '../../services/userProfileStore';
import { restartShell } from '../shellState';
import { saveSavedDataEntry } from './savedDataEntry';

export const BUNDLE = { profile: { status: 'active' }, auth: {} };

/** A number refuses with that status, a text with those words. */
type Answer = object | number | string;

export type Answers = Readonly<Partial<Record<string, Answer | ((body: JsonRecord) => Answer | Promise<Answer>)>>>;

/** Gives the routes as they are asked, such as "GET /profiles/me". What isn't named is refused. */
export function playRoutes(answers: Answers): string[] {
  const routes: string[] = [];
  playService(async ({ method, path, body }) => {
    const route = `${method} ${path}`;
    routes.push(route);
    const given = answers[route] ?? 400;
    const answer = typeof given === 'function' ? await given(JSON.parse(String(body ?? '{}'))) : given;
    if (typeof answer === 'string') return reply(400, { detail: answer });
    return typeof answer === 'number' ? reply(answer, { detail: 'No.' }) : reply(200, answer);
  });
  return routes;
}

interface UsedPhone {
  session?: Partial<AuthSession> | null;
  profile?: UserProfile | null;
  /** The member was past every gate when the app was last open. */
  wasFullyIn?: boolean;
}

/** The app is about to start on it. */
export async function takeUsedPhone({ session, profile, wasFullyIn }: UsedPhone): Promise<void> {
  await clearSession();
  localStorage.clear();
  await startPhoneWith();
  const latest = { ...makeSession(RUDO), ...session };
  await saveDataOwner(latest);
  if (session !== null) await saveSession(latest);
  if (profile) await saveUserProfile(profile.accountKey, profile);
  if (wasFullyIn) await saveSavedDataEntry(RUDO, BUNDLE);
  restartShell();
}

export const setOnline = (isOnline: boolean): void => {
  jest.spyOn(navigator, 'onLine', 'get').mockReturnValue(isOnline);
};

type PhoneContents = Record<string, string>;

/** What the phone holds at each moment at which the app could be closed. */
export function recordPhone(): PhoneContents[] {
  const moments: PhoneContents[] = [];
  for (const name of ['setItem', 'removeItem'] as const) {
    const change = Storage.prototype[name];
    jest.spyOn(Storage.prototype, name).mockImplementation(function (this: Storage, key, value = '') {
      change.call(this, key, value);
      moments.push({ ...localStorage });
    });
  }
  return moments;
}

/** The app was closed at that moment. */
export function bringBack(phone: PhoneContents): void {
  localStorage.clear();
  Object.assign(localStorage, phone);
  restartShell();
}
