import { showAlert } from '../../device/alert';
import { isRecent } from '../../device/isRecent';
import { openAppSettings } from '../../device/links';
import {
  areLocationServicesOn,
  getCurrentPosition,
  getLocationPermission,
  requestLocationPermission,
  turnOnNetworkLocation,
} from '../../device/location';
import type { Permission } from '../../device/permission';
import { updateCurrentLocation } from '../../services/api/accountApi';
import { locationsEqual } from '../../services/structuredLocation';
import { captureProfileScope, isProfileScopeStillCurrent, putProfile } from '../ownProfile/profileCommit';
import { profileOwnerKey } from '../ownProfile/profileRules';
import { getShell } from '../shellState';

const MIN_GAP_MS = 60_000;

interface Memory {
  lastRefreshAt: number;
  /** "answered" ends with the stay in the foreground, "dismissed" with the membership on this phone. */
  prompt: 'due' | 'preparing' | 'open' | 'answered' | 'dismissed';
}

const newMemory = (): Memory => ({ lastRefreshAt: 0, prompt: 'due' });

let memory = newMemory();

export const resetLocationRefresh = (): void => {
  memory = newMemory();
};

/**
 * The app went to the background: the prompt may show again when the member comes back. Not while it is open, for a
 * question of the system counts as "background" as well.
 */
export const allowLocationPrompt = (): void => {
  if (memory.prompt === 'answered') memory.prompt = 'due';
};

/** Sends the phone's position and keeps the place that the service makes of it. Never rejects, never shows an error. */
export async function refreshLocation({ force = false }: { force?: boolean } = {}): Promise<void> {
  if (!force && isRecent(memory.lastRefreshAt, MIN_GAP_MS)) return;
  const scope = captureProfileScope();
  if (!scope) return;
  memory.lastRefreshAt = Date.now();
  try {
    if ((await getLocationPermission()).status !== 'granted') {
      // No position was read: the first one after the member allows it needn't wait.
      memory.lastRefreshAt = 0;
      return;
    }
    const { latitude, longitude } = await getCurrentPosition();
    if (!(await isProfileScopeStillCurrent(scope))) return;
    const place = await updateCurrentLocation(latitude, longitude, scope.accountKey);
    if (place === undefined || !(await isProfileScopeStillCurrent(scope))) return;

    const profile = getShell().latestProfile;
    if (!profile || ![scope.accountKey, ''].includes(profileOwnerKey(profile))) return;
    const location = place ?? profile.location;
    const isKnown = locationsEqual(profile.location, location) && profile.locationPermission === 'granted';
    if (!isKnown) await putProfile({ ...profile, location, locationPermission: 'granted' }, scope);
  } catch {
    // The next trigger tries again.
  }
}

/** Rejects when the phone can't store it. */
export async function setLocationPermission(locationPermission: 'granted' | 'denied'): Promise<void> {
  const scope = captureProfileScope();
  const profile = getShell().latestProfile;
  if (!scope || !profile || profile.locationPermission === locationPermission) return;
  await putProfile({ ...profile, locationPermission }, scope);
}

const openSettings = (): void => {
  openAppSettings().catch(() => {});
};

interface SettingsOffer {
  title: string;
  message: string;
  /** What the button says that leaves all as it is. */
  decline: string;
}

const offerSettings = ({ title, message, decline }: SettingsOffer): void =>
  showAlert({
    title,
    message,
    buttons: [
      { text: decline, style: 'cancel' },
      { text: 'Open settings', onPress: openSettings },
    ],
  });

const isRefusedForGood = ({ status, canAskAgain }: Permission): boolean => status === 'denied' && !canAskAgain;

async function areServicesOnAfterAsking(): Promise<boolean> {
  if (await areLocationServicesOn()) return true;
  await turnOnNetworkLocation().catch(() => {});
  return areLocationServicesOn();
}

/** Takes the member through what it needs: location services, the permission, then a first position. Never rejects. */
export async function requestLocationAccess({ decline = 'Not now' } = {}): Promise<void> {
  const scope = captureProfileScope();
  if (!scope || !getShell().session?.accessToken) return;
  const own = memory;
  // The member may ask for it elsewhere after a "Not now", which still holds for the prompt.
  const afterwards = own.prompt === 'dismissed' ? 'dismissed' : 'answered';
  own.prompt = 'open';
  const answer = async (permission: 'granted' | 'denied') => {
    // The member may have signed out behind the system's question.
    if (await isProfileScopeStillCurrent(scope)) await setLocationPermission(permission);
  };
  try {
    if (!(await areServicesOnAfterAsking())) {
      offerSettings({
        title: 'Turn on location services',
        message: 'Livoza needs location services enabled to refresh your city and nearby recommendations.',
        decline,
      });
      return;
    }
    const known = await getLocationPermission();
    const isSettled = known.status === 'granted' || isRefusedForGood(known);
    const { status, wasAsked } = isSettled ? { ...known, wasAsked: false } : await requestLocationPermission();
    await answer(status === 'granted' ? 'granted' : 'denied');
    if (status === 'granted') return await refreshLocation({ force: true });
    // Whoever has just refused in the system's own question needs no second one.
    if (wasAsked) return;
    offerSettings({
      title: 'Enable location',
      message: 'Livoza can only refresh your location after you turn location access back on in Settings.',
      decline,
    });
  } catch {
    // The prompt of the next visit tries again.
  } finally {
    own.prompt = afterwards;
  }
}

const CHOSEN_BY_HAND = {
  title: 'Improve your location',
  message: 'You chose an area manually. Allow location so Livoza can refresh nearby recommendations when you move.',
};

const USUAL = {
  title: 'Update your location',
  message: 'Allow location so Livoza can refresh your city and keep nearby recommendations current.',
};

/** Asks for location once in each stay in the foreground, and never again after a "Not now". Never rejects. */
export async function promptForLocation(): Promise<void> {
  const own = memory;
  const { session, signedIn, latestProfile: profile } = getShell();
  const scope = captureProfileScope();
  if (!scope || !signedIn || !session?.accessToken) return;
  if (own.prompt !== 'due') return;
  if (!profile?.hasCompletedOnboarding || profile.locationPermission === 'granted') return;

  own.prompt = 'preparing';
  try {
    const permission = await getLocationPermission();
    if (!(await isProfileScopeStillCurrent(scope))) return;
    if (permission.status === 'granted') {
      await setLocationPermission('granted');
      await refreshLocation({ force: true });
      return;
    }
    own.prompt = 'open';
    showPrompt(permission, (answer) => {
      own.prompt = answer;
    });
  } catch {
    // The next visit asks.
  } finally {
    if (own.prompt === 'preparing') own.prompt = 'due';
  }
}

function showPrompt(permission: Permission, close: (answer: 'answered' | 'dismissed') => void): void {
  const leadsToSettings = isRefusedForGood(permission);
  const dismiss = () => close('dismissed');
  const allow = () => {
    close('answered');
    if (!leadsToSettings) return void requestLocationAccess();
    setLocationPermission('denied').catch(() => {});
    openSettings();
  };
  showAlert({
    ...(getShell().latestProfile?.locationPermission === 'manual' ? CHOSEN_BY_HAND : USUAL),
    buttons: [
      { text: 'Not now', style: 'cancel', onPress: dismiss },
      { text: leadsToSettings ? 'Open settings' : 'Allow location', onPress: allow },
    ],
    cancelable: true,
    onDismiss: dismiss,
  });
}
