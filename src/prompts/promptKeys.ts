/** What an account was asked once on this phone is known there for good, also after it signed out. */
export const VERIFY_PROMPT_SEEN_KEY_PREFIX = 'livoza_verify_prompt_seen:';
export const ADD_SONG_PROMPT_SEEN_KEY_PREFIX = 'livoza_add_song_prompt_seen:';

/** When the phone was last asked to update the app. */
export const APP_UPDATE_NOTICE_SHOWN_AT_KEY = 'livoza_apk_update_notice_shown_at';

/** When the account was last invited to a date. */
export const DATES_POPUP_SEEN_KEY_PREFIX = 'livoza_dates_popup_seen:';

/** Followed by the account, the date, and what of it was celebrated. */
export const DATE_MOMENT_KEY_PREFIX = 'livoza_date_moment_v1:';

const PREFIXES = [VERIFY_PROMPT_SEEN_KEY_PREFIX, ADD_SONG_PROMPT_SEEN_KEY_PREFIX, DATES_POPUP_SEEN_KEY_PREFIX];

export const promptMarkersOf = (accountKey: string): string[] => PREFIXES.map((prefix) => prefix + accountKey);

export const isPromptMarker = (key: string): boolean =>
  [...PREFIXES, DATE_MOMENT_KEY_PREFIX].some((prefix) => key.startsWith(prefix));
