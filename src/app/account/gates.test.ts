import { finishedProfile } from '../../answers/scriptedProfile';
import { buildLockedAccountStatus } from '../ownProfile/profileRules';
import { signInMember } from '../scriptedMember';
import { getShell, type ShellState, setShell } from '../shellState';
import { arePromptsEnabled, isFullyIn, selectGate } from './gates';

const begun = finishedProfile({ hasCompletedOnboarding: false, profileStatus: 'draft' });
const unproved = { requiresProfileVerification: true };
const suspended = buildLockedAccountStatus('suspended');

test.each<{ name: string; profile?: typeof begun; state?: Partial<ShellState>; gate: ReturnType<typeof selectGate> }>([
  { name: 'nothing stands in the way', gate: { kind: 'main' } },
  {
    name: 'the address is asked for even behind a suspension',
    state: { emailGateOpen: false, accountStatus: suspended },
    gate: { kind: 'emailVerification' },
  },
  {
    name: 'a suspension comes before what is still missing',
    profile: finishedProfile(unproved),
    state: { accountStatus: suspended },
    gate: { kind: 'suspended' },
  },
  {
    name: 'an account with an address may need the recovery setup, too',
    profile: finishedProfile(unproved),
    gate: { kind: 'recoverySetup' },
  },
  {
    name: 'a user name alone asks for it',
    profile: finishedProfile({ authMethod: 'username' }),
    gate: { kind: 'recoverySetup' },
  },
  {
    name: 'the selfie is asked of a member who finished long ago',
    profile: finishedProfile({ ...unproved, usernameRecoverySetupCompleted: true }),
    gate: { kind: 'selfieCheck', recoverySetup: false },
  },
  {
    name: 'the selfie completes a recovery setup that the service still holds as open',
    profile: finishedProfile({ ...unproved, profileVerificationPrechecked: true }),
    state: { recoverySelfiePending: true },
    gate: { kind: 'selfieCheck', recoverySetup: true },
  },
  {
    name: 'the same before onboarding is the usual first selfie',
    profile: { ...begun, ...unproved },
    state: { recoverySelfiePending: true },
    gate: { kind: 'selfieCheck', recoverySetup: false },
  },
  {
    name: 'a selfie that still waits to be submitted counts',
    profile: {
      ...begun,
      ...unproved,
      usernameRecoverySetupCompleted: true,
      preOnboardingSelfieUrl: 'https://media/me',
    },
    gate: { kind: 'onboarding' },
  },
  { name: 'locked while it starts', state: { signedIn: false, appLocked: true }, gate: { kind: 'locked' } },
])('$name', async ({ profile = finishedProfile(), state = {}, gate }) => {
  await signInMember(profile);
  setShell(state);
  expect(selectGate(getShell())).toEqual(gate);
  expect(isFullyIn(getShell())).toBe(gate.kind === 'main');
});

test.each<Partial<ShellState>>([
  {},
  { appLocked: true },
  { savedDataEntryFinishing: true },
  { identityRepairFields: ['dob'] },
  { signingOut: true },
])('the app asks nothing of its own accord while %j', async (state) => {
  await signInMember(finishedProfile());
  setShell({ navigationReady: true, ...state });
  expect(arePromptsEnabled(getShell())).toBe(Object.keys(state).length === 0);
});
