export type PushData = Readonly<Record<string, unknown>>;

export interface ReceivedPush {
  /** Tells it from every other one. Empty when the phone knows nothing of it. */
  identifier: string;
  data: PushData;
}

export interface PushChannel {
  id: string;
  importance: 'none' | 'other';
}

export interface PushChannelSettings {
  name: string;
  description: string;
  vibrationPattern: readonly number[];
}
