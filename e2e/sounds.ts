import type { Page } from 'playwright-core';
import { until } from './phone';

/** Where the sounds are that play now, in seconds. */
export const playing = (page: Page): Promise<number[]> =>
  page.evaluate(() =>
    [...(globalThis.phone as { sounds: Set<HTMLAudioElement> }).sounds]
      .filter(({ paused }) => !paused)
      .map(({ currentTime }) => currentTime),
  );

export const hears = (page: Page, seconds: number) =>
  until(`a song sounds for ${seconds} s`, async () => ((await playing(page))[0] ?? 0) > seconds);
