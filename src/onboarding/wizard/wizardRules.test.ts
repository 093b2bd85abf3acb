/*
 * Pins down the small pure rules behind the wizard: how steps are counted and walked, how dating
 * preferences exclude each other, which genders are offered, and how free times are chosen and
 * grouped. Each rule gets plain values and returns its result, so the cases need no wizard, store
 * or service.
 */
import { chooseDatingPrefs } from '../../answers/datingPrefs';
import { freeTimesByDay, withFreeTime } from './freeTimes';
import { onboardingGenders } from './genderOptions';
import { countSteps, neighbourStep, stepNumber, type WizardStep } from './wizardSteps';

test.each<{ skipped: WizardStep[]; shown: number; total: number; before: WizardStep }>([
  { skipped: [], shown: 23, total: 23, before: 'freeTimes' },
  { skipped: ['song', 'matchmaker', 'freeTimes'], shown: 20, total: 20, before: 'notifications' },
])('with $skipped.length steps left out, the review is step $shown of $total', ({ skipped, shown, total, before }) => {
  const left = new Set(skipped);
  // With three steps left out, 19 of the 22 steps before the review remain, so it is step 20 of
  // 20.
  expect(countSteps(stepNumber('review'), left)).toEqual({ shown, total });
  // Going back from place 22 passes 21, 20 and 19, which are all skipped, and stops at 18.
  expect(neighbourStep(stepNumber('review'), -1, left)).toBe(stepNumber(before));
  expect(neighbourStep(stepNumber(before), 1, left)).toBe(stepNumber('review'));
});

test.each([
  {
    name: 'everyone takes the others away',
    current: ['Women', 'Men'],
    next: ['Women', 'Men', 'Everyone'],
    is: ['Everyone'],
  },
  { name: 'another one takes everyone away', current: ['Everyone'], next: ['Everyone', 'Men'], is: ['Men'] },
  {
    name: 'of an older choice, everyone can stay alone',
    current: ['Everyone', 'Men'],
    next: ['Everyone'],
    is: ['Everyone'],
  },
  { name: 'the last one can go', current: ['Men'], next: [], is: [] },
])('dating preferences: $name', ({ current, next, is }) => {
  expect(chooseDatingPrefs(current, next)).toEqual(is);
});

test.each([
  { listed: ['Woman', 'Man', 'Other'], chosen: 'Other', offered: ['Woman', 'Man'] },
  { listed: ['Woman', 'Other'], chosen: 'Man', offered: ['Woman', 'Man'] },
  { listed: ['Other'], chosen: 'Man', offered: ['Woman', 'Man', 'Non-binary'] },
])('of $listed, a member who chose $chosen is offered $offered', ({ listed, chosen, offered }) => {
  // "Other" is never offered, even to a member who chose it. A chosen gender that the list lacks
  // is added, and a list with nothing else usable gives way to three defaults.
  expect(onboardingGenders(listed, chosen)).toEqual(offered);
});

test('the oldest free time makes room for a new one, and a chosen one can go', () => {
  expect(withFreeTime(['1:18:0', '2:18:0'], '3:18:0', 2)).toEqual(['2:18:0', '3:18:0']);
  expect(withFreeTime(['1:18:0', '2:18:0'], '1:18:0', 2)).toEqual(['2:18:0']);
});

test('only neighbours of the same day share a row', () => {
  const times = ['Monday', 'Monday', 'Tuesday', 'Monday'].map((day) => ({
    weekday: 0,
    hour: 9,
    minute: 30,
    day,
    time: '',
  }));
  // Every time has the same weekday number, so only the day's name can part the rows. The last
  // Monday gets its own row because Tuesday stands between.
  expect(freeTimesByDay(times).map(({ day, times: own }) => [day, own.length])).toEqual([
    ['Monday', 2],
    ['Tuesday', 1],
    ['Monday', 1],
  ]);
});
