import { Image } from 'expo-image';
import { keyValueStore } from '../device/keyValueStore';
import { startPhoneWith } from '../device/scriptedDatabase';
import { paymentRecords } from '../meets/checkout/paymentRecord';
import { makeSession } from '../services/requests/scriptedService';
import { saveSession } from '../services/session/sessionStore';
import { forgetAccount } from './leaving';

const RUDO = 'rudo@x.example';

test('a deleted account takes along what a sign-out would leave, and nothing of another member', async () => {
  await startPhoneWith();
  await saveSession(makeSession(RUDO));
  await paymentRecords.create({
    version: 2,
    ownerKey: RUDO,
    recoveryToken: 'b0daa52ef4014185831fcbbc80b83859',
    phase: 'POLLING',
    mode: 'POLLING',
    startedAt: Date.now(),
    requestMetadata: { amount: 5, phone: '0771234567' },
  });
  const marksOf = (member: string) => [
    `livoza_add_song_prompt_seen:${member}`,
    `livoza_daily_intro_explainer_seen_v1:${encodeURIComponent(member)}`,
    `livoza_date_moment_v1:${member}:7:on`,
  ];
  const foreignMarks = marksOf(`tendai.${RUDO}`);
  for (const mark of [...marksOf(RUDO), ...foreignMarks, 'livoza_chat_draft:7']) await keyValueStore.setItem(mark, '1');
  const foreignDraft = JSON.stringify({ body: 'Kumusha', updatedAt: Date.now(), owner: 'tendai@x.example' });
  await keyValueStore.setItem('livoza_chat_draft:8', foreignDraft);
  const clearShownImages = jest.spyOn(Image, 'clearDiskCache');

  await forgetAccount();
  expect(clearShownImages).toHaveBeenCalled();
  expect(new Set(Object.keys(localStorage))).toEqual(
    new Set([
      ...foreignMarks,
      'livoza_chat_draft:8',
      'livoza_data_owner_leaving',
      'livoza_device_id',
      'secure:livoza_device_id',
    ]),
  );
});
