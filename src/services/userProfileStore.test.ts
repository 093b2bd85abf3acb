import { keyValueStore } from '../device/keyValueStore';
import { makeSession } from './scriptedService';
import { SESSION_NAMESPACES } from './sessionKeys';
import { clearSession, saveSession } from './sessionStore';
import { emptyUserProfile, getUserProfile, rekeyUserProfile, saveUserProfile } from './userProfileStore';

const RUDO = 'livoza_mobile_profile_v2_rudo%40x.example';

beforeEach(() => localStorage.clear());

test('a profile is read back as it was saved, with the fields of earlier versions put right', async () => {
  const place = { lat: -17.8, lng: 31, city: 'Harare', state: null, country: null };
  const saved = { ...emptyUserProfile(' Rudo@X.example '), dob: '1998-02-03', location: place, photos: ['https://p'] };
  await saveUserProfile('Rudo@x.example', saved);
  expect(await getUserProfile('rudo@x.example')).toMatchObject(saved);

  const stored = {
    accountVerified: true,
    requiresEmailVerification: true,
    dobChangeAvailable: 'true',
    onboardingStep: '3',
    prompts: 'x',
    compatAnswers: [],
    location: { ...place, lat: 95 },
    bio: null,
    later: 'kept',
  };
  await keyValueStore.setItem(RUDO, JSON.stringify(stored));
  const { onboardingStep, ...read } = (await getUserProfile('rudo@x.example')) ?? emptyUserProfile('');
  expect(onboardingStep).toBeUndefined();
  expect(read).toMatchObject({
    accountKey: 'rudo@x.example',
    email: 'rudo@x.example',
    requiresEmailVerification: false,
    dobChangeAvailable: false,
    prompts: [],
    compatAnswers: {},
    location: null,
    bio: '',
    later: 'kept',
  });
  await keyValueStore.setItem(RUDO, '{');
  expect(await getUserProfile('rudo@x.example')).toBeNull();
});

test('what earlier versions stored is deleted unread', async () => {
  const earlier = ['', `${SESSION_NAMESPACES[0]}_`].map((part) => `livoza_mobile_profile_${part}username%3Arudo`);
  for (const key of earlier) await keyValueStore.setItem(key, '{"name":"Rudo"}');
  expect(await getUserProfile('username:rudo')).toBeNull();
  expect(await keyValueStore.getAllKeys()).toEqual([]);
});

test('a profile follows its account to another key, and goes with its session', async () => {
  const profile = emptyUserProfile('old@x.example');
  await saveUserProfile('old@x.example', profile);
  await rekeyUserProfile('old@x.example', ' OLD@x.example', profile);
  expect(await getUserProfile('old@x.example')).not.toBeNull();
  await rekeyUserProfile('old@x.example', 'rudo@x.example', { ...profile, name: 'Rudo' });
  expect([await getUserProfile('old@x.example'), (await getUserProfile('rudo@x.example'))?.name]).toEqual([
    null,
    'Rudo',
  ]);

  await saveUserProfile('farai', emptyUserProfile('farai'));
  await saveSession(makeSession('rudo@x.example'));
  await clearSession();
  expect([await getUserProfile('rudo@x.example'), (await getUserProfile('farai'))?.accountKey]).toEqual([
    null,
    'farai',
  ]);
});
