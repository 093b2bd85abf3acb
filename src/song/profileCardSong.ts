/** The song of a profile, as cards play it. */
export interface ProfileCardSong {
  id: number | string;
  url: string;
  durationMs: number;
}
