import type { ComponentType } from 'react';

export interface CrashReporting {
  start(options: { dsn: string; traceSampleRate: number }): void;
  report(error: unknown): void;
  /** Lets the reporter see the whole component tree. */
  wrapRoot(root: ComponentType<Record<string, unknown>>): ComponentType<Record<string, unknown>>;
}
