import * as Location from 'expo-location';
import type { GeocodedPlace, Position } from './locationTypes';
import { type Permission, toPermission } from './permission';

export const getLocationPermission = async (): Promise<Permission> =>
  toPermission(await Location.getForegroundPermissionsAsync());
export const requestLocationPermission = async (): Promise<Permission> =>
  toPermission(await Location.requestForegroundPermissionsAsync());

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
