import * as Location from 'expo-location';
import { NativeModules } from 'react-native';
import type { GeocodedPlace, Position } from './locationTypes';
import { type Permission, type PermissionAnswer, toPermission } from './permission';

/** Android's own word: the member has refused, but not for good. React Native has it, though not in its types. */
const isRefusedOnce = (): Promise<boolean> =>
  NativeModules.PermissionsAndroid.shouldShowRequestPermissionRationale('android.permission.ACCESS_COARSE_LOCATION');

/** Whoever refused for good before the library took note of such refusals "can be asked again", by its word. */
export const getLocationPermission = async (): Promise<Permission> =>
  toPermission(await Location.getForegroundPermissionsAsync());

export async function requestLocationPermission(): Promise<PermissionAnswer> {
  const [known, wasRefusedOnce] = await Promise.all([getLocationPermission(), isRefusedOnce()]);
  const permission = toPermission(await Location.requestForegroundPermissionsAsync());
  // A refusal in the system's question turns Android's "no" into a "yes". Where it stays "no", nothing was shown.
  const wasAsked = known.status !== 'denied' || wasRefusedOnce || permission.canAskAgain;
  return { ...permission, wasAsked };
}

export const areLocationServicesOn = (): Promise<boolean> => Location.hasServicesEnabledAsync();

/** Asks the member to let the phone locate itself by networks; rejects when refused. */
export const turnOnNetworkLocation = (): Promise<void> => Location.enableNetworkProviderAsync();

/** Balanced accuracy: about a city block, without waiting for satellites. Asks the member nothing. */
export async function getCurrentPosition(): Promise<Position> {
  const { coords } = await Location.getCurrentPositionAsync({
    accuracy: Location.Accuracy.Balanced,
    mayShowUserSettingsDialog: false,
  });
  return { latitude: coords.latitude, longitude: coords.longitude };
}

export async function reverseGeocode(position: Position): Promise<GeocodedPlace | null> {
  const [place] = await Location.reverseGeocodeAsync(position);
  if (!place) return null;
  const { city, district, subregion, region, country } = place;
  return { city, district, subregion, region, country };
}
