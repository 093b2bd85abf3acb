import { keyValueStore } from '../device/keyValueStore';
import type { Permission } from '../device/permission';
import { getPushPermission, requestPushPermission } from '../device/push';

const PUSH_PERMISSION_PROMPTED_STORAGE_KEY = 'livoza_push_permission_prompted_v1';

export interface PushPromptOptions {
  /** The member may be asked at this moment. */
  allowPrompt?: boolean;
}

let wasPrompted: boolean | null = null;

/** The member is asked once in the life of an installation. Call it before asking. */
export function markPushPermissionPrompted(): void {
  wasPrompted = true;
  keyValueStore.setItem(PUSH_PERMISSION_PROMPTED_STORAGE_KEY, '1').catch(() => {});
}

async function readWasPrompted(): Promise<boolean> {
  const stored = await keyValueStore.getItem(PUSH_PERMISSION_PROMPTED_STORAGE_KEY).catch(() => null);
  // Asked meanwhile counts as well.
  wasPrompted ??= stored === '1';
  return wasPrompted;
}

export function decidePushPermissionAction(
  { status, canAskAgain }: Permission,
  { allowPrompt, alreadyPrompted }: PushPromptOptions & { alreadyPrompted: boolean },
): 'register' | 'skip' | 'request' {
  if (status === 'granted') return 'register';
  return allowPrompt && !alreadyPrompted && canAskAgain ? 'request' : 'skip';
}

/** Gives the permission as it is, after asking the member where that is allowed. */
export async function ensurePushPermission({ allowPrompt }: PushPromptOptions): Promise<Permission> {
  const alreadyPrompted = wasPrompted ?? (await readWasPrompted());
  const permission = await getPushPermission();
  if (decidePushPermissionAction(permission, { allowPrompt, alreadyPrompted }) !== 'request') return permission;
  markPushPermissionPrompted();
  return requestPushPermission();
}
