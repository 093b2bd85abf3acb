import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { showAlert } from '../device/alert';
import { openAppSettings } from '../device/links';
import { getCurrentPosition, getLocationPermission, requestLocationPermission } from '../device/location';
import type { Permission } from '../device/permission';
import { updateCurrentLocation } from '../services/api/accountApi';
import { subscribeToAppLifecycle } from '../services/lifecycleBus';
import type { UserProfile } from '../services/profileRecords';
import { getErrorMessage } from '../services/requests/errorText';
import { getDisplayLocation } from '../services/structuredLocation';

type PermissionState = 'checking' | 'granted' | 'denied' | 'prompt' | 'unavailable';

const permissionState = createStore<PermissionState>(() => 'checking');

const takeAnswer = ({ status }: Permission): void =>
  permissionState.setState(status === 'undetermined' ? 'prompt' : status, true);

const readPermission = (): Promise<void> =>
  getLocationPermission().then(takeAnswer, () => permissionState.setState('unavailable', true));

const needsPlace = (profile: UserProfile | null): boolean =>
  profile?.locationPermission === 'manual' || !getDisplayLocation(profile?.location);

/** While the app opens: a banner that came after the first card would push it away from under the finger. */
export function foreseeLocationBanner(profile: UserProfile): void {
  if (needsPlace(profile)) void readPermission();
}

export type SaveProfile = (changes: Partial<UserProfile>, options?: { syncToAppState?: boolean }) => Promise<unknown>;

const UPDATE_FAILED = "We couldn't refresh your location right now. Please try again.";

export interface LocationBannerContent {
  title: string;
  text: string;
  button: string;
  busy: boolean;
  onPress: () => void;
  onDismiss: () => void;
}

function wordsFor(profile: UserProfile | null, permission: PermissionState) {
  if (profile?.locationPermission === 'manual') {
    const place = getDisplayLocation(profile.location) ?? 'your area';
    return {
      title: 'Improve your location',
      text: `You chose ${place} manually. Allow approximate location to refresh nearby recommendations when you move.`,
    };
  }
  return permission === 'denied'
    ? {
        title: 'Update your location',
        text: 'Livoza can refresh your approximate area when you want more local recommendations. Your city can still stay hidden from other users in Settings.',
      }
    : {
        title: 'Share location for better matches',
        text: 'Allow approximate location so Livoza can refresh nearby recommendations. Your city can still stay hidden from other users in Settings.',
      };
}

/** What to say to a member whose place the app doesn't know, or knows only by hand; null when there is no need. */
export function useLocationBanner(
  profile: UserProfile | null,
  isFocused: boolean,
  onSaveProfile: SaveProfile,
): LocationBannerContent | null {
  const permission = useStore(permissionState);
  const [dismissed, setDismissed] = useState(false);
  const [busy, setBusy] = useState(false);
  /** Allowed by now, but the place never reached the service: the member can try again. */
  const [hasFailed, setHasFailed] = useState(false);

  useEffect(() => {
    if (!isFocused) return;
    void readPermission();
    return subscribeToAppLifecycle({ onForeground: () => void readPermission() });
  }, [isFocused]);

  const isOpen = permission === 'prompt' || permission === 'denied' || busy || hasFailed;
  if (dismissed || !needsPlace(profile) || !isOpen) return null;

  const update = async () => {
    if (permission === 'denied') return openAppSettings();
    const answer = await requestLocationPermission();
    takeAnswer(answer);
    if (answer.status !== 'granted') return;
    const { latitude, longitude } = await getCurrentPosition();
    const location = await updateCurrentLocation(latitude, longitude);
    // Undefined: the service didn't hear of it.
    if (location === undefined) throw new Error(UPDATE_FAILED);
    await onSaveProfile(
      { location: location ?? profile?.location ?? null, locationPermission: 'granted' },
      { syncToAppState: true },
    );
    setDismissed(true);
  };
  const onPress = async () => {
    setBusy(true);
    await update().catch((error: unknown) => {
      setHasFailed(true);
      showAlert({ title: 'Location update failed', message: getErrorMessage(error) || UPDATE_FAILED });
    });
    setBusy(false);
  };
  const prompt = busy ? 'Requesting…' : 'Allow location';
  return {
    ...wordsFor(profile, permission),
    button: permission === 'denied' ? 'Open settings' : prompt,
    busy,
    onPress: () => void onPress(),
    onDismiss: () => setDismissed(true),
  };
}
