import type { ProfilePhotoRecord } from '../../services/api/photoApi';
import { photoTileActions, replacementOutcome } from './photoRules';

const photo = (id: number, changes: Partial<ProfilePhotoRecord> = {}): ProfilePhotoRecord => ({
  id,
  url: `https://media/${id}.jpg`,
  moderation_status: 'approved',
  replacement: null,
  ...changes,
});

test.each([
  ['waits for its upload', { isHosted: false }, 'canRemove'],
  ['the main one', { index: 0 }, 'canReplace canRemove'],
  ['another', {}, 'canReplace canMakeMain canRemove'],
  ['the last', { index: 0, meta: photo(1, { can_remove: false }) }, 'canReplace lastPhotoLocked'],
  ['being replaced', { replacingThisPhoto: true }, ''],
  ['its successor is checked', { meta: photo(1, { replacement: { photo_id: 2, status: 'checking' } }) }, ''],
])('what can be done with a photo: %s', (_, facts, expected) => {
  const usual = { isHosted: true, index: 1, meta: undefined, replacingThisPhoto: false };
  const actions = Object.entries(photoTileActions({ ...usual, ...facts }));
  expect(actions.flatMap(([name, isOn]) => (isOn ? [name] : [])).join(' ')).toBe(expected);
});

test.each([
  ['done', [photo(2)]],
  ['gone', [photo(3)]],
  ['checking', [photo(1)]],
  ['checking', [photo(1, { replacement: { photo_id: 9, status: 'not_used' } })]],
  ['not_used', [photo(1, { replacement: { photo_id: 2, status: 'not_used' } })]],
  ['in_review', [photo(1, { replacement: { photo_id: 2, status: 'in_review' } })]],
])('a replacement is %s', (outcome, photos) => {
  expect(replacementOutcome(photos, 1, 2)).toBe(outcome);
});
