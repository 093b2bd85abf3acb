import { chosenEthnicities, withFilter } from './preferenceChoices';

test('a filter without a value leaves the others', () => {
  const filters = { religion: 'Hindu', ethnicity: 'African, Asian,' };
  expect(chosenEthnicities(filters)).toEqual(['African', 'Asian']);
  expect(withFilter(filters, 'ethnicity', '')).toEqual({ religion: 'Hindu' });
  expect(withFilter(filters, 'drinking', 'Never')).toEqual({ ...filters, drinking: 'Never' });
});
