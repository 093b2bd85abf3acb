import { legacyQueueRowsBelongTo, resolveQueueRowAdoption } from './photoQueueAdoption';

test.each([
  { name: 'nobody signed in', owner: ' ', rowOwner: null, referenced: true, legacy: true, result: 'hide' },
  { name: 'its own photo', owner: 'Rudo@x ', rowOwner: 'rudo@x', referenced: false, legacy: false, result: 'keep' },
  {
    name: "another's, but in this profile",
    owner: 'rudo@x',
    rowOwner: 'old@x',
    referenced: true,
    legacy: false,
    result: 'adopt',
  },
  { name: "another's", owner: 'rudo@x', rowOwner: 'old@x', referenced: false, legacy: true, result: 'hide' },
  {
    name: 'of an earlier version, same member',
    owner: 'rudo@x',
    rowOwner: null,
    referenced: false,
    legacy: true,
    result: 'adopt',
  },
  {
    name: 'of an earlier version, new member',
    owner: 'rudo@x',
    rowOwner: null,
    referenced: false,
    legacy: false,
    result: 'hide',
  },
])('$name: $result', ({ owner, rowOwner, referenced, legacy, result }) => {
  expect(resolveQueueRowAdoption({ owner, rowOwner, referenced, legacyRowsBelongToOwner: legacy })).toBe(result);
});

test('photos without owner go once, to the member who was signed in before', () => {
  const claim = { owner: 'rudo@x', lastSessionOwner: ' Rudo@X', alreadySettled: false };
  expect(legacyQueueRowsBelongTo(claim)).toBe(true);
  expect(legacyQueueRowsBelongTo({ ...claim, alreadySettled: true })).toBe(false);
  expect(legacyQueueRowsBelongTo({ ...claim, lastSessionOwner: null })).toBe(false);
  expect(legacyQueueRowsBelongTo({ ...claim, owner: '', lastSessionOwner: '' })).toBe(false);
});
