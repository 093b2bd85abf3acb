import { writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { makeSong } from '../standin/sounds';
import { button, signIn, tab } from './member';
import { closeBrowser, inNoTime, onPhone, type Phone, regainNetwork, until } from './phone';
import { hears, hearsAnotherAfter, playing } from './sounds';

afterAll(closeBrowser);

async function openOwnSong(page: Page): Promise<void> {
  await button(page, 'Edit Profile').click();
  await page.getByRole('button', { name: /^Song\./ }).click();
}

/** Tendai, where the own song is changed. */
const atOwnSong = (journey: (phone: Phone) => Promise<void>) =>
  onPhone('harare', async (phone) => {
    await signIn(phone.page, 'tendai@livoza.example');
    await tab(phone.page, 'Profile').click();
    await openOwnSong(phone.page);
    await journey(phone);
  });

async function choose(page: Page, file: string | { name: string; mimeType: string; buffer: Buffer }): Promise<void> {
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: /^Choose (a|another) song$/ }).click();
  await (await chooser).setFiles(file);
}

const song = (seconds: number) => ({
  name: 'By the river.wav',
  mimeType: 'audio/wav',
  buffer: makeSong(3, seconds),
});

const songUploads = ({ standin }: Phone) => standin.world.uploads.filter(({ kind }) => kind === 'song');

test('a member adds a song, hears it, moves its minute, and takes it away again', () =>
  atOwnSong(async (phone) => {
    const { page, standin } = phone;
    await button(page, 'Add a song').click();
    await choose(page, song(185));
    await page.getByText('Pick your minute').waitFor();
    const wave = page.getByLabel(/^The part that plays/);
    const box = await wave.boundingBox();
    if (!box) throw new Error('The waveform has no place.');

    await button(page, 'Play this minute').click();
    await hears(page, 1);
    // The window is dragged to the song's very end; the preview stops under the finger.
    const middle = box.y + box.height / 2;
    await page.mouse.move(box.x + box.width * 0.7, middle);
    await page.mouse.down();
    await page.mouse.move(box.x + box.width * 0.8, middle, { steps: 4 });
    await page.mouse.move(box.x + box.width * 1.4, middle, { steps: 4 });
    await page.getByText('2:05 – 3:05').waitFor();
    await page.mouse.up();
    expect(await playing(page)).toEqual([]);
    await button(page, 'Use this minute').click();

    await page.getByText('Waiting for a quick check').waitFor();
    const tendai = standin.world.members.find(({ email }) => email === 'tendai@livoza.example');
    expect(tendai?.songs.pending?.startMs).toBe(125_000);
    await button(page, 'Play your song').click();
    await hears(page, 0.5);
    await phone.emit('appState', 'background');
    expect(await playing(page)).toEqual([]);
    await phone.emit('appState', 'active');

    // Another minute of the same file, which is not sent again.
    await button(page, 'Change the minute').click();
    await wave.waitFor();
    await wave.click({ position: { x: 5, y: 40 } });
    await button(page, 'Use this minute').click();
    await page.getByRole('dialog').waitFor({ state: 'detached' });
    await page.getByText('0:00 – 1:00').waitFor();
    expect(songUploads(phone)).toHaveLength(1);

    // Nothing tells the phone of a finished check: the next look at the song does.
    await button(page, 'Back').click();
    await button(page, 'Back').click();
    standin.world.members.forEach(({ songs }) => {
      if (songs.pending) songs.pending.savedAt = 0;
    });
    await openOwnSong(page);
    await page.getByText('Plays on your profile').waitFor();
    // The service does it, and its answer is lost.
    await page.route('**/profiles/me/song', async (route) => {
      if (route.request().method() !== 'DELETE') return route.continue();
      await route.fetch();
      await route.abort();
    });
    await button(page, 'Remove song').click();
    await button(page, 'Remove').click();
    await button(page, 'Add a song').waitFor();
    expect(tendai?.songs).toMatchObject({ live: null, pending: null });
  }));

test('what is no song, too large, cut off or given up leaves nothing at the service', () =>
  atOwnSong(async (phone) => {
    const { page, standin } = phone;
    await button(page, 'Add a song').click();
    await choose(page, { name: 'notes.pdf', mimeType: 'application/pdf', buffer: Buffer.from('%PDF') });
    await page.getByText('Use an MP3, M4A, WAV or OGG file.').waitFor();
    const tooLong = join(tmpdir(), 'a-long-song.mp3');
    await writeFile(tooLong, Buffer.alloc(20 * 1024 * 1024 + 1));
    await choose(page, tooLong);
    await page.getByText('That file is too big. Songs can be up to 20 MB.').waitFor();
    expect(songUploads(phone)).toEqual([]);

    standin.world.faults.push({ path: '/uploads/', method: 'PUT', times: 9, cut: true });
    await choose(page, song(70));
    await page.getByText("We couldn't reach Livoza. Check your connection and try again.").waitFor();
    await until('no upload is left', () => songUploads(phone).length === 0);

    standin.world.faults.length = 0;
    standin.world.checks.song = 'unread';
    await choose(page, song(70));
    await page.getByText('Reading your song…').waitFor();
    await button(page, 'Cancel').click();
    await button(page, 'Add a song').waitFor();
    await until('no upload is left', () => songUploads(phone).length === 0);

    standin.world.checks.song = 'approved';
    await button(page, 'Add a song').click();
    await choose(page, song(70));
    await page.getByText('Pick your minute').waitFor();
    await page.context().setOffline(true);
    const refused = page.waitForEvent('requestfailed', (request) => request.method() === 'DELETE');
    await button(page, 'Close').click();
    await refused;
    await regainNetwork(page);
    await until('no upload is left', () => songUploads(phone).length === 0);
  }));

test('songs of others start by themselves, one at a time, and only for who is there', () =>
  onPhone('harare', async (phone) => {
    const { page, standin, emit } = phone;
    for (const { songs, id } of standin.world.members) songs.tune = id;
    await page.evaluate(() => localStorage.setItem('livoza_profile_song_autoplay_v2', 'on'));
    await page.clock.install();
    await phone.restart();
    await signIn(page, 'tendai@livoza.example');
    const nothingStarts = async () => {
      await page.waitForTimeout(1500);
      expect(await playing(page)).toEqual([]);
    };
    await hears(page, 0.5);
    await button(page, 'Dismiss how For You works').click();
    await hearsAnotherAfter(page, () => button(page, 'Pass').click());
    await button(page, 'Pause their song').click();
    await until('the song has faded', async () => (await playing(page)).length === 0);
    await nothingStarts();

    await tab(page, 'Profile').click();
    await tab(page, 'For You').click();
    await hears(page, 0.2);
    await tab(page, 'Profile').click();
    await until('the song has faded', async () => (await playing(page)).length === 0);
    // Away before the song had begun: it doesn't greet the member at the return.
    await inNoTime(page, async () => {
      await tab(page, 'For You').click();
      await button(page, 'Play their song').waitFor();
      await emit('appState', 'background');
    });
    await emit('appState', 'active');
    await nothingStarts();
  }));
