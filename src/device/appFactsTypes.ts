export interface AppFacts {
  versionName: string | null;
  buildNumber: string | null;
  applicationId: string | null;
  deviceMaker: string | null;
  deviceModel: string | null;
  /** The system's version, such as "14". */
  systemVersion: string | null;
}
