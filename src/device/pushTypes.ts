export type PushData = Readonly<Record<string, unknown>>;

export interface ReceivedPush {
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
