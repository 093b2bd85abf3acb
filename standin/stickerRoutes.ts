/*
 * Lists, adds, offers and removes stickers, and serves their pictures. Packed stickers are
 * constants with files on disk, while a member's own sticker is a record in world.stickers plus a
 * picture in world.pictures, tied together by the id in the picture's name. Each change answers
 * with the whole state from stickerState, so the app needs no second request. stickerUrl gives
 * other code the address for an id.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { idOf } from './fields';
import { formFile } from './forms';
import { memberRoute, openRoute, Refusal, type Route } from './http';
import type { Member } from './members';
import { pictureReply } from './uploads';
import type { World } from './world';

const SIZE = 512;

/** Drawn for this project; the names are those of the files in photos/stickers. */
const PACK = [
  { id: 1, name: 'mhoro', words: 'a sun that says hello' },
  { id: 2, name: 'sadza', words: 'a smiling plate of sadza' },
  { id: 3, name: 'heart', words: 'a red heart' },
  { id: 4, name: 'kombi', words: 'a kombi on its way to you' },
  { id: 5, name: 'jacaranda', words: 'jacaranda flowers' },
  { id: 6, name: 'tea', words: 'a cup of tea' },
] as const;

const packUrl = (world: World, name: string): string => `${world.origin}/stickers/mazita/${name}.webp`;

function stickerState(world: World, member: Member) {
  return {
    packs: [
      {
        slug: 'mazita',
        name: 'Mazita',
        icon_url: packUrl(world, 'mhoro'),
        stickers: PACK.map(({ id, name, words }) => ({
          id,
          url: packUrl(world, name),
          words,
          width: SIZE,
          height: SIZE,
        })),
      },
    ],
    mine: world.stickers
      .filter(({ owner }) => owner === member.id)
      .map(({ id, offerStatus }) => ({
        id,
        url: ownUrl(world, member, id),
        words: null,
        width: SIZE,
        height: SIZE,
        offer_status: offerStatus,
        review_message: null,
      })),
    can_make: true,
    removed_urls: [],
  };
}

/**
 * The file name must equal the key under which the upload route stores the picture: sticker 57 is
 * st-57.webp in both places.
 */
const ownUrl = (world: World, member: Member, id: number): string =>
  `${world.origin}/chat-images/${member.id}/st-${id}.webp`;

export function stickerUrl(world: World, member: Member, id: number): string {
  // The pack is searched first, so ids 1 to 6 mean packed stickers for everyone; another id must
  // belong to the member or gets a 404.
  const packed = PACK.find((sticker) => sticker.id === id);
  if (packed) return packUrl(world, packed.name);
  return ownUrl(world, member, requireOwn(world, member, id).id);
}

function requireOwn(world: World, member: Member, id: number) {
  const sticker = world.stickers.find((one) => one.id === id && one.owner === member.id);
  if (!sticker) throw new Refusal(404, 'Sticker not found');
  return sticker;
}

export const stickerRoutes: readonly Route[] = [
  memberRoute('GET', '/stickers', ({ world, member }) => stickerState(world, member)),
  memberRoute('POST', '/stickers/mine', ({ world, member, headers, raw }) => {
    const id = world.nextId();
    // If formFile throws, nothing is stored and no record is added; only the id is used up.
    world.pictures.set(`st-${id}.webp`, formFile(headers, raw));
    world.stickers.push({ id, owner: member.id, offerStatus: null });
    return stickerState(world, member);
  }),
  memberRoute('POST', '/stickers/mine/:id/offer', ({ world, member, params }) => {
    requireOwn(world, member, idOf(params.id)).offerStatus = 'offered';
    return stickerState(world, member);
  }),
  memberRoute('DELETE', '/stickers/mine/:id', ({ world, member, params }) => {
    // requireOwn throws before splice can get an index of -1, which would remove the last sticker.
    // The picture stays in world.pictures, so its address still answers.
    world.stickers.splice(world.stickers.indexOf(requireOwn(world, member, idOf(params.id))), 1);
    return stickerState(world, member);
  }),
  openRoute('GET', '/chat-images/:member/:file', ({ world, params }) => {
    const picture = world.pictures.get(params.file ?? '');
    if (!picture) throw new Refusal(404, 'Not Found');
    return pictureReply(picture);
  }),
  openRoute('GET', '/stickers/mazita/:file', async ({ params }) => {
    // The path on disk is built from a name in PACK, so other file names end in the 404.
    const name = PACK.find((sticker) => `${sticker.name}.webp` === params.file)?.name;
    if (!name) throw new Refusal(404, 'Not Found');
    const bytes = await readFile(join(__dirname, 'photos', 'stickers', `${name}.webp`));
    return pictureReply({ mimeType: 'image/webp', bytes });
  }),
];
