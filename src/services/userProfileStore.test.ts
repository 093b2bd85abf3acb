import { keyValueStore } from '../device/keyValueStore';
import { SESSION_NAMESPACES } from './session/sessionKeys';
import { emptyUserProfile, getUserProfile, moveUserProfile, saveUserProfile } from './userProfileStore';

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
    interests: ['Art', 7],
    prompts: [null, { question: 'Sundays' }],
    compatAnswers: { pets: 'Dogs', home: 3 },
    location: { ...place, lat: 95 },
    bio: null,
    name: 'Rudo &amp; co',
    children: 'Don&#39;t have children',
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
    interests: ['Art'],
    prompts: [{ question: 'Sundays', answer: '' }],
    compatAnswers: { pets: 'Dogs' },
    location: null,
    bio: '',
    name: 'Rudo & co',
    children: "Don't have children",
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

test('a profile follows its account to another key, never over a newer one, and stays when it is the same key', async () => {
  await saveUserProfile('old@x.example', { ...emptyUserProfile('old@x.example'), name: 'Rudo' });
  await moveUserProfile('old@x.example', 'new@x.example');
  expect([await getUserProfile('old@x.example'), await getUserProfile('new@x.example')]).toMatchObject([
    null,
    { name: 'Rudo', email: 'new@x.example', accountKey: 'new@x.example' },
  ]);
  await saveUserProfile('old@x.example', emptyUserProfile('old@x.example'));
  await moveUserProfile('old@x.example', 'new@x.example');
  await moveUserProfile('new@x.example', 'New@X.example');
  expect((await getUserProfile('new@x.example'))?.name).toBe('Rudo');
});
