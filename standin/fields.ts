import type { JsonRecord } from '../src/services/jsonRecord';
import { Refusal } from './http';

const refuse = (name: string, msg: string, type: string): never => {
  throw new Refusal(422, [{ loc: ['body', name], msg, type }]);
};

/** A text that must be there and say something. */
export const textField = (body: JsonRecord, name: string): string => {
  const value = body[name];
  return typeof value === 'string' && value.trim() !== '' ? value : refuse(name, 'Field required', 'missing');
};

export const optionalText = (body: JsonRecord, name: string): string | null => {
  const value = body[name];
  return typeof value === 'string' && value.trim() !== '' ? value : null;
};

export const numberField = (body: JsonRecord, name: string): number => {
  const value = body[name];
  return typeof value === 'number' && Number.isFinite(value)
    ? value
    : refuse(name, 'Input should be a valid number', 'number_type');
};

export const optionalNumber = (body: JsonRecord, name: string): number | null => {
  const value = body[name];
  return typeof value === 'number' && Number.isFinite(value) ? value : null;
};

export const flagField = (body: JsonRecord, name: string): boolean => {
  const value = body[name];
  return typeof value === 'boolean' ? value : refuse(name, 'Input should be a valid boolean', 'bool_type');
};

/** The texts of a list; anything else in it is left out. */
export const textList = (value: unknown): string[] =>
  Array.isArray(value) ? value.filter((entry): entry is string => typeof entry === 'string') : [];

export const numberList = (value: unknown): number[] =>
  Array.isArray(value) ? value.filter((entry): entry is number => typeof entry === 'number') : [];

/** An id in a path or a query; a text that is no number matches nothing. */
export const idOf = (text: string | null | undefined): number => (text ? Number(text) : Number.NaN);
