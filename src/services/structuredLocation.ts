import { decodeHtmlEntities } from './htmlEntities';
import { isJsonRecord, parseJsonRecord } from './jsonRecord';
import { decimal } from './requests/replyShapes';

/** A place that can be shown: coordinates and at least one of the three names. */
export interface StructuredLocation {
  lat: number;
  lng: number;
  city: string | null;
  state: string | null;
  country: string | null;
}

const MAX_LATITUDE = 90;
const MAX_LONGITUDE = 180;

/** Null and blank texts count as 0, as they always have: stored and sent records rely on it. */
function toCoordinate(value: unknown, limit: number): number | null {
  const isBlank = value === null || (typeof value === 'string' && !value.trim());
  const number = isBlank ? 0 : decimal(value);
  return number !== undefined && Math.abs(number) <= limit ? number : null;
}

function toPlaceName(value: unknown): string | null {
  if (typeof value !== 'string') return null;
  const name = decodeHtmlEntities(value).trim().replace(/\s+/g, ' ');
  const hasLetter = [...name].some((character) => character.toLowerCase() !== character.toUpperCase());
  return hasLetter ? name : null;
}

export function normalizeStructuredLocation(value: unknown): StructuredLocation | null {
  if (!isJsonRecord(value)) return null;
  const lat = toCoordinate(value.lat, MAX_LATITUDE);
  const lng = toCoordinate(value.lng, MAX_LONGITUDE);
  if (lat === null || lng === null) return null;
  const city = toPlaceName(value.city);
  const state = toPlaceName(value.state);
  const country = toPlaceName(value.country);
  return city || state || country ? { lat, lng, city, state, country } : null;
}

export function getDisplayLocation(value: unknown): string | null {
  const location = normalizeStructuredLocation(value);
  return location && (location.city ?? location.state ?? location.country);
}

export const serializeStructuredLocation = (value: unknown): string =>
  JSON.stringify(normalizeStructuredLocation(value));

export const locationsEqual = (one: unknown, other: unknown): boolean =>
  serializeStructuredLocation(one) === serializeStructuredLocation(other);

export const parseStructuredLocationJson = (text: string | null | undefined): StructuredLocation | null =>
  normalizeStructuredLocation(parseJsonRecord(text ?? ''));
