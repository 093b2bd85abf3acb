import { getSystemDeviceId } from '../../device/appFacts';
import { keyValueStore } from '../../device/keyValueStore';
import { secureStore } from '../../device/secureStore';
import { DEVICE_ID_KEY } from './sessionKeys';

let making: Promise<string> | null = null;

/** Names this phone to the service; made once and kept for good. */
export function getOrCreateDeviceId(): Promise<string> {
  making ??= findOrMake().finally(() => {
    making = null;
  });
  return making;
}

async function findOrMake(): Promise<string> {
  const secured = await secureStore.getItem(DEVICE_ID_KEY).catch(() => null);
  if (secured) return secured;
  const plain = await keyValueStore.getItem(DEVICE_ID_KEY).catch(() => null);
  if (plain) {
    await secureStore.setItem(DEVICE_ID_KEY, plain).catch(() => {});
    return plain;
  }
  const random = Math.random().toString(36).slice(2, 12);
  const id = (await getSystemDeviceId().catch(() => null)) || `dev_${Date.now()}_${random}`;
  await keyValueStore.setItem(DEVICE_ID_KEY, id);
  await secureStore.setItem(DEVICE_ID_KEY, id).catch(() => {});
  return id;
}
