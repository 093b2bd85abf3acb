import { chosenEthnicities, settledPreferences, withFilter } from './matchPreferences';

test.each([
  { name: 'one more', before: ['Women'], wanted: ['Women', 'Men'], next: ['Women', 'Men'] },
  { name: 'the last one stays', before: ['Men'], wanted: [], next: null },
  { name: 'everyone replaces all', before: ['Women', 'Men'], wanted: ['Women', 'Men', 'Everyone'], next: ['Everyone'] },
  { name: 'somebody replaces everyone', before: ['Everyone'], wanted: ['Everyone', 'Women'], next: ['Women'] },
])('$name', ({ before, wanted, next }) => {
  expect(settledPreferences(before, wanted)).toEqual(next);
});

test('a filter without a value leaves the others', () => {
  const filters = { religion: 'Hindu', ethnicity: 'African, Asian,' };
  expect(chosenEthnicities(filters)).toEqual(['African', 'Asian']);
  expect(withFilter(filters, 'ethnicity', '')).toEqual({ religion: 'Hindu' });
  expect(withFilter(filters, 'drinking', 'Never')).toEqual({ ...filters, drinking: 'Never' });
});
