export const VERIFY_PROMPT_SEEN_KEY_PREFIX = 'livoza_verify_prompt_seen:';
export const ADD_SONG_PROMPT_SEEN_KEY_PREFIX = 'livoza_add_song_prompt_seen:';

/** The time at which the phone was last asked to update the app. */
export const APP_UPDATE_NOTICE_SHOWN_AT_KEY = 'livoza_apk_update_notice_shown_at';

/** The time at which the account was last invited to a date. */
export const DATES_POPUP_SEEN_KEY_PREFIX = 'livoza_dates_popup_seen:';

/** Followed by the account, the date, and what of it was celebrated. */
export const DATE_MOMENT_KEY_PREFIX = 'livoza_date_moment_v1:';
