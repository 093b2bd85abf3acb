export interface Position {
  latitude: number;
  longitude: number;
}

/** A place as the phone names it; any part may be missing. */
export interface GeocodedPlace {
  city: string | null;
  district: string | null;
  subregion: string | null;
  region: string | null;
  country: string | null;
}
