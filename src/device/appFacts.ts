import * as Application from 'expo-application';
import * as Device from 'expo-device';
import type { AppFacts } from './appFactsTypes';

export const appFacts: AppFacts = {
  versionName: Application.nativeApplicationVersion,
  buildNumber: Application.nativeBuildVersion,
  applicationId: Application.applicationId,
  deviceMaker: Device.manufacturer,
  deviceModel: Device.modelName,
  systemVersion: Device.osVersion,
};

/** Names this phone for this app; stays the same over reinstallation. Null when the system gives none. */
export const getSystemDeviceId = async (): Promise<string | null> => Application.getAndroidId() || null;

/** What the store noted when the app was installed, such as "utm_source=…"; rejects outside a store. */
export const getInstallReferrer = (): Promise<string> => Application.getInstallReferrerAsync();
