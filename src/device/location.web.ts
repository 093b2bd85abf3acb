import type { GeocodedPlace, Position } from './locationTypes';
import type { Permission, PermissionAnswer } from './permission';
import { getPermission, requestPermission, steering } from './steering';

export const getLocationPermission = (): Promise<Permission> => getPermission('location');
export const requestLocationPermission = (): Promise<PermissionAnswer> => requestPermission('location');

export const areLocationServicesOn = async (): Promise<boolean> => steering.location.servicesOn;

export async function turnOnNetworkLocation(): Promise<void> {
  if (!steering.location.servicesOn) throw new Error('The member left location services off.');
}

export async function getCurrentPosition(): Promise<Position> {
  if (steering.permissions.location.status !== 'granted') throw new Error('Location is not allowed.');
  if (!steering.location.servicesOn) throw new Error('Location services are off.');
  return steering.location.position;
}

export const reverseGeocode = async (_position: Position): Promise<GeocodedPlace | null> => steering.location.place;
