/*
 * Checks that finishing a draft removes only the text that was sent, using two drafts opened on
 * the same stored entry.
 */
import { startPhoneWith } from '../device/scriptedDatabase.web';
import { settle } from '../device/scriptedSettle';
import { openDraft } from './draft';
import { textsByName } from './requests/replyShapes';
import { makeSession } from './requests/scriptedService';
import { saveSession } from './session/sessionStore';

const open = async () => {
  const draft = openDraft('livoza_wish:', {
    read: textsByName,
    blank: () => ({ subject: '', details: '' }),
    isWritten: ({ subject }) => subject !== '',
  });
  // Opening starts the restore without waiting for it; settling lets the kept text arrive first.
  await settle();
  return draft;
};

test('a draft goes with its arrival, and takes nothing away that was written after it', async () => {
  await startPhoneWith();
  await saveSession(makeSession('rudo'));
  const first = await open();
  first.change({ subject: 'Photos' });
  await settle();
  const second = await open();
  expect(second.state.getState().subject).toBe('Photos');
  second.change({ subject: 'Songs' });
  await settle();
  // The first draft still holds "Photos" while the entry holds "Songs", so the comparison fails
  // and the entry stays.
  first.finish();
  expect((await open()).state.getState().subject).toBe('Songs');
  second.finish();
  expect((await open()).state.getState().subject).toBe('');
});
