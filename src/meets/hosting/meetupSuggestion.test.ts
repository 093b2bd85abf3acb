import { keyValueStore } from '../../device/keyValueStore';
import { makeSession } from '../../services/requests/scriptedService';
import { saveSession } from '../../services/session/sessionStore';
import { openSuggestion } from './meetupSuggestion';
import { DEFAULT_MEETUP_LIMITS } from './meetupsApi';

test('a suggestion that an earlier version kept is there, and is asked about before it is sent again', async () => {
  await saveSession(makeSession('rudo'));
  const texts = { title: 'Hike', description: 'Up the rock', city: 'Harare', place: 'The gate' };
  const form = { ...texts, startsAt: Date.now() + 9e7, endsAt: Date.now() + 9.5e7, people: 8 };
  await keyValueStore.setItem('livoza_meetup_suggestion', JSON.stringify({ form, isInDoubt: true }));
  const view = openSuggestion('rudo', DEFAULT_MEETUP_LIMITS);
  await new Promise((resolve) => view.state.subscribe(resolve));
  expect([view.state.getState().form, view.memory.isInDoubt]).toEqual([form, true]);
});
