import type { AppFacts } from './appFactsTypes';
import type { RunningUpdate } from './appUpdatesTypes';
import type { GoogleAccount } from './googleSignInTypes';
import type { GeocodedPlace, Position } from './locationTypes';
import type { Permission, PermissionAnswer } from './permission';
import type { PickedAsset } from './photoLibraryTypes';
import type { ReceivedPush } from './pushTypes';

/**
 * How the phone that the browser plays behaves. A test, or a curious person at the browser's console, changes it
 * through `window.phone`; what is set there before the page's code runs is there from the start.
 */
export interface Steering {
  permissions: Record<AskedPermission, Permission>;
  /** What the member answers when the system asks; "unasked" where it refuses by itself, though it was to ask. */
  answers: Record<AskedPermission, 'granted' | 'denied' | 'unasked'>;
  /** How long the member looks at a question of the system. */
  answerAfterMs: number;
  failures: {
    keyValueWrites: boolean;
    /** "lost": the store says that it is done, and holds what it held before. */
    secureWrites: boolean | 'lost';
    sqliteWrites: boolean;
    fileWrites: boolean;
    /** An edited picture is cut off halfway, and nobody says so. */
    pictureWrites: boolean;
    photoLibrary: boolean;
    pushToken: boolean;
    inAppBrowser: boolean;
  };
  location: { servicesOn: boolean; position: Position; place: GeocodedPlace | null };
  biometrics: {
    hardware: boolean;
    enrolled: boolean;
    /** The phone has a screen lock. Without one there is nothing to ask for, and no prompt. */
    screenLock: boolean;
    unlocks: boolean;
    /** Where the prompt shows: over the app, on a page of its own as on older phones, or nowhere. */
    prompt: 'overApp' | 'ownPage' | 'dropped';
  };
  google: {
    installed: boolean;
    /** The one that the member chooses; none closes the chooser. */
    account: GoogleAccount | null;
    failure: { code: string; message: string } | null;
  };
  /** What the member chose in the picker while the system ended the app behind it. */
  interruptedPick: PickedAsset[] | null;
  screenReader: boolean;
  /** The tapped push that started the app. */
  launchPush: ReceivedPush | null;
  app: AppFacts;
  systemDeviceId: string | null;
  installReferrer: string | null;
  update: RunningUpdate & { available: boolean };
  /** No icons to choose from, as on a phone whose install lacks them. */
  launcherIcon: { available: string[]; active: string; fails: boolean };
}

type AskedPermission = 'camera' | 'location' | 'push';

/** What happens to the phone from outside. */
export interface PhoneEvents {
  appState: 'active' | 'inactive' | 'background';
  url: string;
  pushReceived: ReceivedPush;
  pushOpened: ReceivedPush;
  hardwareBack: undefined;
  /** How much of the window it covers from now on. */
  keyboard: number;
  updatePending: undefined;
  screenReader: boolean;
}

type Listener<Name extends keyof PhoneEvents> = (event: PhoneEvents[Name]) => void;

export interface Phone {
  steering: Steering;
  emit<Name extends keyof PhoneEvents>(name: Name, event: PhoneEvents[Name]): void;
  /** What the app asked of the system, newest last: settings pages, links, reloads. */
  log: string[];
  /** The players of the app, with what sounds in them. */
  sounds: Set<HTMLAudioElement>;
}

type DeepPartial<Value> = Value extends object ? { [Key in keyof Value]?: DeepPartial<Value[Key]> } : Value;

declare global {
  var phone: Phone | { steering?: DeepPartial<Steering> } | undefined;
}

/** A permission outlives the run in which the member gave or refused it. */
const keptPermission = (name: AskedPermission): Permission =>
  JSON.parse(localStorage.getItem(`permission:${name}`) ?? '{ "status": "undetermined", "canAskAgain": true }');

const defaults: Steering = {
  permissions: {
    camera: keptPermission('camera'),
    location: keptPermission('location'),
    push: keptPermission('push'),
  },
  answers: { camera: 'granted', location: 'granted', push: 'granted' },
  answerAfterMs: 0,
  failures: {
    keyValueWrites: false,
    secureWrites: false,
    sqliteWrites: false,
    fileWrites: false,
    pictureWrites: false,
    photoLibrary: false,
    pushToken: false,
    inAppBrowser: false,
  },
  location: {
    servicesOn: true,
    position: { latitude: -17.8292, longitude: 31.0522 },
    place: { city: 'Harare', district: null, subregion: null, region: 'Harare Province', country: 'Zimbabwe' },
  },
  biometrics: { hardware: true, enrolled: true, screenLock: true, unlocks: true, prompt: 'overApp' },
  google: {
    installed: true,
    account: {
      idToken: 'google-id-token',
      email: 'chipo@mail.example',
      name: 'Chipo Dube',
      givenName: 'Chipo',
      familyName: 'Dube',
    },
    failure: null,
  },
  interruptedPick: null,
  screenReader: false,
  launchPush: null,
  app: {
    versionName: '1.0.0',
    buildNumber: '1',
    applicationId: 'app.livoza.mobile',
    deviceMaker: 'Browser',
    deviceModel: 'Browser',
    systemVersion: '14',
  },
  systemDeviceId: null,
  installReferrer: null,
  update: {
    enabled: false,
    channel: null,
    runtimeVersion: '1',
    updateId: null,
    createdAt: null,
    builtIn: true,
    available: false,
  },
  launcherIcon: { available: [], active: 'livoza', fails: false },
};

/** Lays the given parts over a copy of the record, group by group. */
function laidOver<Value>(base: Value, change: unknown): Value {
  const isRecord = (value: unknown): value is Record<string, unknown> =>
    typeof value === 'object' && value !== null && !Array.isArray(value) && !(value instanceof Date);
  if (!isRecord(base) || !isRecord(change)) return (change === undefined ? base : change) as Value;
  const result: Record<string, unknown> = { ...base };
  for (const [key, value] of Object.entries(change)) result[key] = laidOver(result[key], value);
  return result as Value;
}

const listeners = new Map<keyof PhoneEvents, Set<Listener<never>>>();

export const steering: Steering = laidOver(defaults, globalThis.phone?.steering);

const self: Phone = {
  steering,
  emit(name, event) {
    for (const listener of listeners.get(name) ?? []) (listener as Listener<typeof name>)(event);
  },
  log: [],
  sounds: new Set(),
};
globalThis.phone = self;

export function subscribeToPhone<Name extends keyof PhoneEvents>(name: Name, listener: Listener<Name>): () => void {
  const known = listeners.get(name) ?? new Set();
  listeners.set(name, known.add(listener as Listener<never>));
  return () => known.delete(listener as Listener<never>);
}

/** What `window.phone.emit` does, for tests that run beside the code. */
export const steerPhone: Phone['emit'] = (name, event) => self.emit(name, event);

export const phoneSounds = self.sounds;

export const logToPhone = (entry: string): void => {
  self.log.push(entry);
};

export const getPermission = async (name: AskedPermission): Promise<Permission> => steering.permissions[name];

let startSystemTimer = (work: () => void, ms: number): unknown => setTimeout(work, ms);

/** The system's own time goes on while the app rests. */
export const runSystemTimersWith = (start: typeof startSystemTimer): void => {
  startSystemTimer = start;
};

/** Waits until the member has answered a question of the system. */
export const untilAnswered = (): Promise<void> =>
  new Promise((resolve) => {
    if (steering.answerAfterMs > 0) startSystemTimer(resolve, steering.answerAfterMs);
    else resolve();
  });

/** Android pauses the app under a page of the system. */
export async function behindSystemPage(): Promise<void> {
  self.emit('appState', 'background');
  await untilAnswered();
  self.emit('appState', 'active');
}

/** Asks as the phone's system does: once more after a refusal, then never again. Its page comes and goes even then. */
export async function requestPermission(name: AskedPermission): Promise<PermissionAnswer> {
  const known = steering.permissions[name];
  if (known.status === 'granted') return { ...known, wasAsked: false };
  await behindSystemPage();
  const answer = steering.answers[name];
  const wasAsked = known.canAskAgain && answer !== 'unasked';
  const status = wasAsked ? answer : 'denied';
  const canAskAgain = status === 'granted' || (wasAsked && known.status === 'undetermined');
  steering.permissions[name] = { status, canAskAgain };
  localStorage.setItem(`permission:${name}`, JSON.stringify(steering.permissions[name]));
  return { status, canAskAgain, wasAsked };
}
