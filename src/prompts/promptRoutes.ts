/** Tabs on which a member neither swipes nor answers questions. */
export const QUIET_TABS: readonly string[] = ['Likes', 'Matches', 'Profile'];

export const ALL_TABS: readonly string[] = ['Daily', 'Explore', 'Meets', ...QUIET_TABS];
