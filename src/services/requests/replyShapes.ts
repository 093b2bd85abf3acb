import { decodeHtmlEntities } from '../htmlEntities';
import { isJsonRecord, type JsonRecord } from '../jsonRecord';

/** Reads a piece of a reply; undefined when it can't be used. */
export type Reader<Value> = (value: unknown) => Value | undefined;

/** The type that a reader gives, so that the shape of a reply is written only once. */
export type Read<Shape> = Shape extends (value: unknown) => infer Value ? Exclude<Value, undefined> : never;

export const text: Reader<string> = (value) => (typeof value === 'string' ? value : undefined);
/** What a member wrote, as people read it: the service escapes it. */
export const written: Reader<string> = (value) => (typeof value === 'string' ? decodeHtmlEntities(value) : undefined);
export const writtenText = (value: unknown): string => written(value) ?? '';
export const number: Reader<number> = (value) => (Number.isFinite(value) ? (value as number) : undefined);
export const textOrNumber: Reader<string | number> = (value) => text(value) ?? number(value);
/** A number, or a text that holds one as people write it. */
export const decimal: Reader<number> = (value) =>
  number(typeof value === 'string' && /^\s*[+-]?(\d+\.?\d*|\.\d+)\s*$/.test(value) ? Number(value) : value);
export const flag: Reader<boolean> = (value) => (typeof value === 'boolean' ? value : undefined);
export const oneOf =
  <Word extends string>(...words: Word[]): Reader<Word> =>
  (value) =>
    words.find((word) => word === value);
export const anything: Reader<unknown> = (value) => value;

export const or =
  <Value, const Other>(read: Reader<Value>, other: Other) =>
  (value: unknown): Value | Other =>
    read(value) ?? other;

/** Null is an answer; what can't be read is none. */
export const nullOr =
  <Value>(read: Reader<Value>): Reader<Value | null> =>
  (value) =>
    value === null ? null : read(value);

export const textOrNull = or(text, null);
export const numberOrNull = or(number, null);

/** One bad row is skipped, not the whole list. */
export const listOf =
  <Row>(read: Reader<Row>): Reader<Row[]> =>
  (value) =>
    Array.isArray(value) ? value.map(read).filter((row) => row !== undefined) : undefined;

export const listOrEmpty =
  <Row>(read: Reader<Row>) =>
  (value: unknown): Row[] =>
    listOf(read)(value) ?? [];

/** Reads what a phone has stored, whatever that is: what isn't a text counts as empty. */
export const textOrEmpty = or(text, '');
export const listed = listOrEmpty(anything);
export const recordOrEmpty = (value: unknown): JsonRecord => (isJsonRecord(value) ? value : {});

/** A record of any names; what is no text is left out. */
export const textsByName: Reader<Record<string, string>> = (value) =>
  isJsonRecord(value)
    ? Object.fromEntries(
        Object.entries(value).flatMap(([name, entry]) => (typeof entry === 'string' ? [[name, entry]] : [])),
      )
    : undefined;

type Fields = Readonly<Record<string, Reader<unknown>>>;

type ValuesOf<Shape extends Fields> = { -readonly [Name in keyof Shape]: Read<Shape[Name]> };

/** One plain list of members, for the reader of an editor's hint. */
type Flat<Value> = { [Name in keyof Value]: Value[Name] };

type RecordOf<Needed extends Fields, Optional extends Fields> = Flat<ValuesOf<Needed> & Partial<ValuesOf<Optional>>>;

/**
 * A record without a needed field can't be used; an optional field that can't be used is left out.
 * Fields that aren't named stay as they came.
 */
export const recordOf =
  <Needed extends Fields, Optional extends Fields = Record<never, never>>(
    needed: Needed,
    optional?: Optional,
  ): Reader<RecordOf<Needed, Optional>> =>
  (value) => {
    if (!isJsonRecord(value)) return undefined;
    const record: Record<string, unknown> = { ...value };
    for (const [name, read] of Object.entries(needed)) {
      const field = read(value[name]);
      if (field === undefined) return undefined;
      record[name] = field;
    }
    for (const [name, read] of Object.entries(optional ?? {})) {
      if (!(name in value)) continue;
      const field = read(value[name]);
      if (field === undefined) delete record[name];
      else record[name] = field;
    }
    return record as RecordOf<Needed, Optional>;
  };
