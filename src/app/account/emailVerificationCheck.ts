import { checkAccountVerified, getEmailVerificationStatus } from '../../services/api/emailApi';
import { captureProfileScope, isProfileScopeCurrent } from '../ownProfile/profileCommit';
import { getShell } from '../shellState';
import { completeEmailVerification, type VerifiedBy } from './emailGateHandlers';

async function askHowVerified(): Promise<VerifiedBy | null> {
  const status = await getEmailVerificationStatus().catch(() => null);
  if (!status) return (await checkAccountVerified()) ? 'face' : null;
  if (!status.account_verified) return null;
  if (status.email_verified) return 'email';
  return status.phone_verified ? 'phone' : 'face';
}

/** The member may have followed the link in the mail, and comes back to a gate that is no longer needed. */
export async function recheckEmailVerification(): Promise<void> {
  const scope = captureProfileScope();
  const method = await askHowVerified();
  if (method && isProfileScopeCurrent(scope) && !getShell().emailGateOpen) await completeEmailVerification(method);
}
