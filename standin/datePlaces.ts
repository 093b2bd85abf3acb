/*
 * Holds the fixed list of date places per city and turns the place named in a request body into a
 * record. A body may name a listed place by id or give free text.
 */
import type { ChosenPlace, DatePlace } from '../src/services/api/dateRecords';
import type { JsonRecord } from '../src/services/jsonRecord';
import { optionalNumber, optionalText } from './fields';
import { Refusal } from './http';

const place = (id: number, name: string, address: string | null): DatePlace => ({ id, name, address });

/** Where dates run, and the places that the service knows there. */
export const DATE_PLACES: Readonly<Record<string, readonly DatePlace[]>> = {
  Harare: [
    place(1, 'Blue Door Coffee', '2 Enterprise Road, Newlands'),
    place(2, 'The Tea Garden', '14 Lanark Road, Avondale'),
    place(3, 'Botanic Gardens', 'Fifth Street Extension'),
    place(4, 'Gallery Café', '20 Julius Nyerere Way'),
    place(5, 'The Old Bandstand', 'Harare Gardens'),
    place(6, 'Mukuvisi Picnic Lawn', 'Hillside Road'),
    place(7, 'Jacaranda Bakery and Breakfast Room', 'Borrowdale Village Walk'),
    place(8, 'Kopje Viewpoint', null),
  ],
  Bulawayo: [place(21, 'Douslin House Café', 'Leopold Takawira Avenue'), place(22, 'Centenary Park', null)],
};

/**
 * Lookup by id spans both cities, so an id must be unique across the whole list, not just within
 * its city.
 */
const known = Object.values(DATE_PLACES).flat();

/** The place that a call names, which has no id in words of a member's own; null when it names none. */
export function placeIn(body: JsonRecord): ChosenPlace | null {
  const id = optionalNumber(body, 'place_id');
  const name = optionalText(body, 'place_text')?.trim();
  if (id === null) return name ? { id: null, name, address: null } : null;
  // A given id wins over any text. An unknown one is refused rather than read as null, so null
  // means that no place was named.
  const found = known.find((one) => one.id === id);
  if (!found) throw new Refusal(422, 'We don’t know this place. Choose another one.');
  return found;
}

/**
 * For calls that cannot go on without a place: blank text such as "  " is refused here too.
 */
export function requirePlace(body: JsonRecord): ChosenPlace {
  const found = placeIn(body);
  if (!found) throw new Refusal(422, 'Choose a place first.');
  return found;
}
