/*
 * Checks both sides of the saved entry: that a change of stealth reaches it without a fresh
 * status, and that the selfie rule decides rightly whether the app may open from it.
 */
import { finishedProfile, RUDO } from '../../answers/scriptedProfile';
import { toggleStealth } from '../../services/api/privacyApi';
import { getProfileStatusBundle } from '../../services/api/statusBundle';
import { holdService, makeSession } from '../../services/requests/scriptedService';
import { signInMember } from '../scriptedMember';
import { setShell } from '../shellState';
import { canEnterFromSavedData, keepSavedDataEntry, loadSavedDataEntry } from './savedDataEntry';

const BUNDLE = 'GET /profiles/me/status-bundle';

test('the next start knows that incognito was switched off, though no status could be read after it', async () => {
  const service = holdService();
  await signInMember(finishedProfile());
  // Bundles are stored only for a member who is past every gate, so the gate is opened before the
  // listening starts.
  setShell({ emailGateOpen: true });
  const stop = keepSavedDataEntry();
  const savedStealth = async () => (await loadSavedDataEntry(RUDO))?.statusBundle.stealth?.enabled;
  void getProfileStatusBundle(true);
  await (await service.next(BUNDLE)).answer(200, { profile: {}, auth: {}, stealth: { enabled: true } });
  expect(await savedStealth()).toBe(true);

  void toggleStealth(false);
  await (await service.next('POST /subscriptions/stealth')).answer(200, { enabled: false });
  // The status read that follows the switch fails, so the saved false can't come from a new
  // bundle; it has to come from the amended one.
  await (await service.next(BUNDLE)).answer(400);
  expect(await savedStealth()).toBe(false);
  stop();
});

// The session asks for verification and has no precheck, while the recovery setup is done. That
// leaves the selfie as the deciding condition: the badge meets it until needsNewSelfie is true.
test('the badge opens the app to those who need a selfie check, unless the service wants a new one', () => {
  const session = {
    ...makeSession(RUDO),
    requiresProfileVerification: true,
    usernameRecoverySetupCompleted: true,
    profileVerificationPrechecked: false,
  };
  const enters = (needsNewSelfie: boolean) =>
    canEnterFromSavedData(finishedProfile({ accountVerified: true, isVerified: true, needsNewSelfie }), session);
  expect([enters(false), enters(true)]).toEqual([true, false]);
});
