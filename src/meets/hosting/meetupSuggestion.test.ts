import { keyValueStore } from '../../device/keyValueStore';
import { makeSession } from '../../services/requests/scriptedService';
import { saveSession } from '../../services/session/sessionStore';
import { newMeetupForm } from './meetupForm';
import { openSuggestion } from './meetupSuggestion';
import { DEFAULT_MEETUP_LIMITS } from './meetupsApi';

test('a suggestion that an earlier version kept is there, and is asked about before it is sent again', async () => {
  await saveSession(makeSession('rudo'));
  const stored = { form: { ...newMeetupForm(), title: 'Hike' }, isInDoubt: true };
  await keyValueStore.setItem('livoza_meetup_suggestion', JSON.stringify(stored));
  const view = openSuggestion('rudo', DEFAULT_MEETUP_LIMITS);
  await new Promise((resolve) => view.state.subscribe(resolve));
  expect([view.state.getState().form.title, view.isInDoubt]).toEqual(['Hike', true]);
});
