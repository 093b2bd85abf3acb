/*
 * Paints SVG drawings in a Chromium page and saves them as JPEG and WebP files. Each drawing goes
 * through `paint`, which has the page put it on a canvas and hands back the bytes. All results are
 * gathered in `pictures` before the old folder is removed, so a drawing that fails leaves the
 * existing pictures alone.
 */
import { mkdir, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { findChromium } from '../../scripts/chromium';
import { LOOKS } from './looks';
import { COVER_HEIGHT, drawCover, drawPortrait, HEIGHT, WIDTH } from './portrait';
import { drawSticker, STICKER_SIZE, STICKERS } from './stickers';

const PHOTOS = join(__dirname, '..', 'photos');
const THUMB_WIDTH = 200;

/** The scenes of events, and where their best part begins. */
const COVERS = {
  balcony: 380,
  cafe: 60,
  falls: 330,
  jacaranda: 60,
  market: 100,
  matobo: 330,
  mural: 250,
  nyanga: 300,
} as const;

/** `npx tsx standin/portraits/draw.ts` paints every picture again; the results are committed. */
async function main(): Promise<void> {
  const browser = await chromium.launch({ executablePath: findChromium() ?? undefined });
  const page = await browser.newPage();

  /** Paints a drawing at a width and gives the bytes of the picture. */
  const paint = async (drawing: string, size: { width: number; height: number; type: string; quality: number }) => {
    // The function runs inside the page and can't see the variables around it, hence the drawing
    // and its size travel as an argument.
    const url = await page.evaluate(
      async ({ svg, width, height, type, quality }) => {
        const image = new Image();
        // The encoding is needed for the '#' of the colours among others, which would otherwise
        // cut the drawing short.
        image.src = `data:image/svg+xml;charset=utf-8,${encodeURIComponent(svg)}`;
        // Without this wait the canvas could be filled before the drawing is ready.
        await image.decode();
        const canvas = Object.assign(document.createElement('canvas'), { width, height });
        const context = canvas.getContext('2d');
        if (context) context.imageSmoothingQuality = 'high';
        context?.drawImage(image, 0, 0, width, height);
        return canvas.toDataURL(type, quality);
      },
      { svg: drawing, ...size },
    );
    // Only what follows the comma is base64; the type of the picture stands before it.
    return Buffer.from(url.slice(url.indexOf(',') + 1), 'base64');
  };

  const pictures = new Map<string, Buffer>();
  for (const [key, { look, shots }] of Object.entries(LOOKS)) {
    for (const [index, shot] of shots.entries()) {
      const name = `${key}-${index + 1}`;
      const drawing = drawPortrait(name, look, shot);
      const full = { width: WIDTH, height: HEIGHT, type: 'image/jpeg', quality: 0.7 };
      // The height follows from the width, so that a thumb keeps the proportions of the full
      // picture.
      const thumb = { ...full, width: THUMB_WIDTH, height: (THUMB_WIDTH / WIDTH) * HEIGHT };
      pictures.set(`${name}-full.jpg`, await paint(drawing, full));
      pictures.set(`${name}-thumb.jpg`, await paint(drawing, thumb));
    }
  }
  for (const [name, top] of Object.entries(COVERS)) {
    const size = { width: WIDTH, height: COVER_HEIGHT, type: 'image/jpeg', quality: 0.7 };
    pictures.set(`meet-${name}-full.jpg`, await paint(drawCover(name as keyof typeof COVERS, top), size));
  }
  for (const name of STICKERS) {
    const size = { width: STICKER_SIZE, height: STICKER_SIZE, type: 'image/webp', quality: 0.85 };
    pictures.set(join('stickers', `${name}.webp`), await paint(drawSticker(name), size));
  }
  await browser.close();

  // Removing the whole folder also clears pictures whose look or scene no longer exists.
  await rm(PHOTOS, { recursive: true, force: true });
  // The subfolder has to be there first, since writeFile doesn't create folders.
  await mkdir(join(PHOTOS, 'stickers'), { recursive: true });
  for (const [name, bytes] of pictures) await writeFile(join(PHOTOS, name), bytes);
}

void main();
