/*
 * Lets recheckEmailVerification run behind a closed gate with scripted answers, and checks which
 * method it hands on, if any. The handler that would open the gate is mocked, so its calls are the
 * whole result.
 */
import { finishedProfile } from '../../answers/scriptedProfile';
import { playService, reply } from '../../services/requests/scriptedService';
import { signInMember } from '../scriptedMember';
import { setShell } from '../shellState';
import { completeEmailVerification } from './emailGateHandlers';
import { recheckEmailVerification } from './emailVerificationCheck';

jest.mock('./emailGateHandlers');

test.each([
  { name: 'still waiting', status: { account_verified: false, email_verified: false }, by: [] },
  { name: 'by email', status: { account_verified: true, email_verified: true, phone_verified: true }, by: [['email']] },
  {
    name: 'by phone',
    status: { account_verified: true, email_verified: false, phone_verified: true },
    by: [['phone']],
  },
  { name: 'by face', status: { account_verified: true }, by: [['face']] },
  { name: 'the status can’t be had, but the profile knows', profile: { account_verified: true }, by: [['face']] },
  { name: 'nobody knows', by: [] },
])('$name', async ({ status, profile, by }) => {
  await signInMember(finishedProfile());
  setShell({ emailGateOpen: false });
  playService(({ path }) => {
    // A case without an answer gets a 404. A failed status sends the check on to the profile,
    // which can't tell the way and so counts as "face".
    const answer = path === '/profiles/me' ? profile : status;
    return answer ? reply(200, answer) : reply(404);
  });
  await recheckEmailVerification();
  // Taking the calls out leaves none for the next case.
  expect(jest.mocked(completeEmailVerification).mock.calls.splice(0)).toEqual(by);
  jest.restoreAllMocks();
});
