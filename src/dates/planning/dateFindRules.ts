import { readServiceTime } from '../../services/serviceTime';

/** The city with which the choice begins, if there is no question: the wished one, or the only one. */
export function cityToBegin(cities: readonly string[], wished: string): string | null {
  const found = cities.find((city) => city.toLowerCase() === wished.toLowerCase());
  return found ?? (cities.length === 1 ? (cities[0] ?? null) : null);
}

export function citiesNamed(cities: readonly string[], search: string): readonly string[] {
  const words = search.trim().toLowerCase();
  return cities.filter((city) => city.toLowerCase().includes(words));
}

/** The same moment may be written for another time zone. */
export function isSameInstant(one: string, other: string): boolean {
  const time = readServiceTime(other)?.getTime();
  return time !== undefined && time === readServiceTime(one)?.getTime();
}
