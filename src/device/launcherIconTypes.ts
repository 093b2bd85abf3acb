/** The icons that the app can show itself with on the phone. Each call may throw. */
export interface LauncherIcons {
  /** The icons beside the standard one. */
  getAvailableIcons(): string[];
  getActiveIcon(): string | null;
  /** The system may close the app. */
  setActiveIcon(key: string): Promise<void>;
}
