import { reverseGeocode } from '../device/location';
import { normalizeStructuredLocation, type StructuredLocation } from './structuredLocation';

/** The place that the phone itself names for a position; null when it can't. */
export async function reverseGeocodeDeviceLocation(
  latitude: number,
  longitude: number,
): Promise<StructuredLocation | null> {
  const place = await reverseGeocode({ latitude, longitude }).catch(() => null);
  return (
    place &&
    normalizeStructuredLocation({
      lat: latitude,
      lng: longitude,
      city: place.city || place.district,
      state: place.region || place.subregion,
      country: place.country,
    })
  );
}
