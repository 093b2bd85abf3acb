import { createWorld, newMember, type World } from './world';

export const SEED_PASSWORD = 'Sunrise-2026';

const seeds = {
  /** A few members who know each other; the world that `npm start` shows. */
  harare: () =>
    createWorld([
      newMember({ id: 1, email: 'tendai@livoza.example', password: SEED_PASSWORD, firstName: 'Tendai' }),
      newMember({ id: 2, email: 'rudo@livoza.example', password: SEED_PASSWORD, firstName: 'Rudo' }),
      newMember({ id: 3, username: 'farai_m', password: SEED_PASSWORD, firstName: 'Farai' }),
    ]),
  /** Nobody has signed up yet. */
  empty: () => createWorld([]),
} satisfies Record<string, () => World>;

export type SeedName = keyof typeof seeds;

export const SEED_NAMES = Object.keys(seeds) as SeedName[];

export const plantSeed = (name: SeedName): World => seeds[name]();
