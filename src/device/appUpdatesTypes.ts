/** The code that runs now, and where newer code would come from. */
export interface RunningUpdate {
  enabled: boolean;
  channel: string | null;
  runtimeVersion: string | null;
  updateId: string | null;
  createdAt: Date | null;
  /** True for the code that was built into the app. */
  builtIn: boolean;
}
