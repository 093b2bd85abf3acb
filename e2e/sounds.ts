import type { Page } from 'playwright-core';
import { until } from './phone';

const soundsOn = (page: Page): Promise<{ src: string; currentTime: number }[]> =>
  page.evaluate(() =>
    [...(globalThis.phone as { sounds: Set<HTMLAudioElement> }).sounds]
      .filter(({ paused }) => !paused)
      .map(({ src, currentTime }) => ({ src, currentTime })),
  );

/** Where the sounds are that play now, in seconds. */
export const playing = async (page: Page): Promise<number[]> =>
  (await soundsOn(page)).map(({ currentTime }) => currentTime);

/** Whatever `change` does, afterwards another sound plays than before, and none beside it. */
export async function hearsAnotherAfter(page: Page, change: () => Promise<void>): Promise<void> {
  const [before] = await soundsOn(page);
  await change();
  await until('another song sounds alone', async () => {
    const [sound, ...others] = await soundsOn(page);
    return sound !== undefined && sound.src !== before?.src && others.length === 0;
  });
}

export const hears = (page: Page, seconds: number) =>
  until(`a song sounds for ${seconds} s`, async () => ((await playing(page))[0] ?? 0) > seconds);
