import { finishedProfile, RUDO } from '../../answers/scriptedProfile';
import { toggleStealth } from '../../services/api/privacyApi';
import { getProfileStatusBundle } from '../../services/api/statusBundle';
import { holdService } from '../../services/requests/scriptedService';
import { signInMember } from '../scriptedMember';
import { setShell } from '../shellState';
import { keepSavedDataEntry, loadSavedDataEntry } from './savedDataEntry';

const BUNDLE = 'GET /profiles/me/status-bundle';

test('the next start knows that incognito was switched off, though no status could be read after it', async () => {
  const service = holdService();
  await signInMember(finishedProfile());
  setShell({ emailGateOpen: true });
  const stop = keepSavedDataEntry();
  const savedStealth = async () => (await loadSavedDataEntry(RUDO))?.statusBundle.stealth?.enabled;
  void getProfileStatusBundle(true);
  await (await service.next(BUNDLE)).answer(200, { profile: {}, auth: {}, stealth: { enabled: true } });
  expect(await savedStealth()).toBe(true);

  void toggleStealth(false);
  await (await service.next('POST /subscriptions/stealth')).answer(200, { enabled: false });
  await (await service.next(BUNDLE)).answer(400);
  expect(await savedStealth()).toBe(false);
  stop();
});
