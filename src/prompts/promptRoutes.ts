/** Tabs on which a member neither swipes nor answers questions. */
export const QUIET_TABS: readonly string[] = ['Likes', 'Matches', 'Profile'];

export const ALL_TABS: readonly string[] = ['Daily', 'Explore', 'Meets', ...QUIET_TABS];

/** How long the app has been in front before it asks anything that can wait. */
export const CALM_AFTER_OPEN_MS = 8_000;
