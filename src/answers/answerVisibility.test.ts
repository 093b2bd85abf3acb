import {
  isProfileAnswerVisible,
  mergeServerProfileVisibility,
  PROFILE_ANSWER_VISIBILITY,
  profileVisibilityApiFlag,
  unsyncedHiddenProfileAnswers,
} from './answerVisibility';

test('only a false hides an answer', () => {
  const profiles = [null, {}, { showReligion: true }, { showReligion: false }];
  expect(profiles.map((profile) => isProfileAnswerVisible(profile, 'showReligion'))).toEqual([true, true, true, false]);
});

test('each flag has its name at the service', () => {
  const names = PROFILE_ANSWER_VISIBILITY.map(({ flag }) => profileVisibilityApiFlag(flag));
  expect([...names, profileVisibilityApiFlag('showUniversity')]).toEqual([
    'show_relationship_type',
    'show_ethnicity',
    'show_children',
    'show_family_plans',
    'show_religion',
    'show_drinking',
    'show_university',
  ]);
});

test('the service wins where it holds a choice; hidden answers that it lacks are to be sent', () => {
  const local = { showReligion: false, showDrinking: false, showUniversity: false, showChildren: true };
  const server = { show_religion: null, show_drinking: true, show_ethnicity: false };
  expect(unsyncedHiddenProfileAnswers(local, server)).toEqual(['showReligion']);
  expect(mergeServerProfileVisibility(local, server)).toEqual({ ...local, showDrinking: true, showEthnicity: false });
  expect(mergeServerProfileVisibility(local, { show_university: true }).showUniversity).toBe(true);
});
