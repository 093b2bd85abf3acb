/*
 * Holds the appearance data that portraits are drawn from, one entry per member key, each pairing
 * a fixed look with a list of shots. Small builder functions fill in shared defaults and spread
 * the caller's extras last, so an entry states only what differs. Nothing is drawn here:
 * drawPortrait takes one look and one shot, lets the shot's smile win over the look's, and
 * supplies neutral values for what a shot leaves out. Pose, scene and clothes therefore belong to
 * a shot, while skin, features and hair stay the same across a member's pictures.
 */
import type { PersonKey } from '../harareMembers';
import { mix } from './brush';
import type { Clothes } from './clothes';
import type { Face } from './face';
import type { Hair, HairKind } from './hair';
import type { Look, Shot } from './portrait';
import type { SceneName } from './scenes';

/** Who looks how, and the pictures that each member has. */

const SKINS = {
  ebony: '#4c2d20',
  cocoa: '#5f3827',
  umber: '#70452f',
  chestnut: '#835139',
  amber: '#976246',
  honey: '#ad7856',
};
/**
 * The default of hair(), so an entry that names no colour gets this one, and changing it recolours
 * all of those members at once.
 */
const BLACK = '#1b1211';
/**
 * Has to be passed explicitly, as in hair('twists', BROWN).
 */
const BROWN = '#2e1b14';
/**
 * Shared by earrings, necklaces and the accents of braids and cornrows, so a change here touches
 * jewellery and hair alike.
 */
const GOLD = '#e8b54a';
/**
 * Used for jewellery and also as the under colour of denim and blazers, so it has to work as cloth
 * as well as an earring.
 */
const PEARL = '#f2e9da';

/**
 * The extras come last and win over the defaults: woman('chestnut', { smile: 'wide', earrings:
 * GOLD }) keeps the lashes and the looked-up skin but replaces the soft smile. A key given as
 * undefined would also replace its default. The parameter type admits hair and turn, yet setting
 * them here has no effect, because drawPortrait overwrites both from the look's hair colour and
 * the shot.
 */
const woman = (skin: keyof typeof SKINS, face: Partial<Face> = {}): Look['face'] => ({
  skin: SKINS[skin],
  lashes: true,
  smile: 'soft',
  ...face,
});

/**
 * Works like woman(), but fixes jaw and chin widths and leaves lashes unset. The lips are mixed
 * from the skin colour, so they follow the chosen tone; an entry that passes its own lips replaces
 * the mix. No entry built with this function overrides jaw or chin, so changing 117 or 57 reshapes
 * all of them together.
 */
const man = (skin: keyof typeof SKINS, face: Partial<Face> = {}): Look['face'] => ({
  skin: SKINS[skin],
  jaw: 117,
  chin: 57,
  smile: 'soft',
  lips: mix(SKINS[skin], '#a0484c', 0.24),
  ...face,
});

/**
 * Arguments are positional, so an accent needs the colour spelled out first, as in hair('wrap',
 * BLACK, '#d2543c'). Without an accent the key is present but undefined: braids, buns and cornrows
 * then skip their beads or tie, and a wrap falls back to its default cloth. The colour matters
 * even for 'bald', because drawPortrait also hands it to the face; the bald member with a full
 * beard gets BLACK that way.
 */
const hair = (kind: HairKind, colour = BLACK, accent?: string): Hair => ({ kind, colour, accent });

/**
 * Extras are spread over kind and colour. With one extra the shared object can be passed as it is,
 * as in wear('tee', '#34506a', broad); with several it is spread among them, so { under:
 * '#efe6d8', ...broad } gives a blazer with both under and broad set.
 */
const wear = (kind: Clothes['kind'], colour: string, more: Partial<Clothes> = {}): Clothes => ({
  kind,
  colour,
  ...more,
});

/**
 * Pose keys that are left out stay absent instead of being filled in here, and drawPortrait then
 * uses x 0, near 1, lean 0, turn 0 and the look's own smile. For example, the second shot of
 * tendai has x -60 and no near, so the figure is moved to 400 - 60 = 340 at the plain scale of
 * 1.16, and its 'wide' smile replaces the 'soft' one from man().
 */
const shot = (scene: SceneName, clothes: Clothes, more: Partial<Shot> = {}): Shot => ({ scene, clothes, ...more });

/**
 * Passed to the clothes of each member whose face comes from man(), in all of their shots. The
 * face builder does not set it, so a new shot for one of them must include it or the body will
 * differ between that member's pictures.
 */
const broad = { broad: true };

/**
 * The Record type ties this table to PersonKey: a key without an entry, or an entry without a key,
 * fails to compile. Poses stay in a narrow band that new shots can follow: near from 0.82 to 1.14,
 * lean from -6 to 6 degrees, turn from -0.5 to 0.5 and x from -70 to 50. As a worked case, farai
 * has near 0.9 and x 40, which places the figure at 440, 472 with a scale of 1.044. The type also
 * accepts an empty shots array, though each entry here has at least one.
 */
export const LOOKS: Record<PersonKey, { look: Look; shots: Shot[] }> = {
  tendai: {
    look: { face: man('umber', { beard: 'short' }), hair: hair('fade') },
    shots: [
      shot('balcony', wear('blazer', '#2d4356', { under: '#efe6d8', ...broad }), { turn: -0.3, lean: 2 }),
      shot('nyanga', wear('hoodie', '#c8763c', broad), { turn: 0.5, lean: -4, smile: 'wide', x: -60 }),
      shot('cafe', wear('shirt', '#e8e0d2', broad), { turn: -0.5, smile: 'calm', near: 0.92 }),
      shot('mural', wear('tee', '#34506a', broad), { smile: 'wide', lean: 4, x: 40 }),
    ],
  },
  rudo: {
    look: { face: woman('chestnut', { smile: 'wide', earrings: GOLD }), hair: hair('afro') },
    shots: [
      shot('jacaranda', wear('wrap', '#e2a43b', { necklace: GOLD }), { lean: -4, turn: 0.3 }),
      shot('nyanga', wear('denim', '#5d7f9e', { under: PEARL }), { lean: 3, turn: -0.5, x: 50 }),
      shot('home', wear('turtleneck', '#b5543f'), { smile: 'soft', near: 1.08 }),
    ],
  },
  farai: {
    look: { face: man('ebony', { beard: 'stubble', smile: 'wide' }), hair: hair('crop') },
    shots: [shot('market', wear('tee', '#e9c25a', broad), { turn: 0.3, near: 0.9, x: 40 })],
  },
  chipo: {
    look: { face: woman('amber', { cheek: 129, chin: 54 }), hair: hair('wrap', BLACK, '#d2543c') },
    shots: [
      shot('cafe', wear('tee', '#f0e4d2'), { turn: 0.2, lean: 3, near: 1.06 }),
      shot('market', wear('wrap', '#3f7d6e', { print: '#f0b84a' }), { smile: 'wide', turn: -0.4 }),
    ],
  },
  nyasha: {
    look: { face: woman('cocoa'), hair: hair('braids', BLACK, GOLD) },
    shots: [shot('nyanga', wear('denim', '#56799a', { under: PEARL }), { turn: 0.4, lean: 3, near: 0.86, x: -50 })],
  },
  tariro: {
    look: { face: woman('chestnut', { earrings: PEARL, jaw: 106 }), hair: hair('bob') },
    shots: [
      shot('mural', wear('blazer', '#7a2f45', { under: PEARL }), { turn: -0.2 }),
      shot('balcony', wear('straps', '#1f6f73', { necklace: GOLD }), { smile: 'wide', lean: -3, turn: 0.4 }),
    ],
  },
  nokuthula: {
    look: { face: woman('umber', { cheek: 130, smile: 'wide', chin: 53 }), hair: hair('cornrows', BLACK, GOLD) },
    shots: [shot('matobo', wear('wrap', '#bd3f3a', { print: '#f4cf6a' }), { lean: 4, near: 1.12 })],
  },
  kudzai: {
    look: { face: woman('amber', { glasses: '#3a2230', freckles: true }), hair: hair('twists', BROWN) },
    shots: [shot('mural', wear('hoodie', '#e3c05a'), { turn: 0.4, lean: -5 })],
  },
  ropafadzo: {
    look: { face: woman('cocoa', { smile: 'wide', earrings: GOLD, cheek: 131, chin: 55 }), hair: hair('curls') },
    shots: [shot('garden', wear('vneck', '#7c3f78', { necklace: GOLD }), { lean: 2, turn: -0.3 })],
  },
  thandeka: {
    look: { face: woman('ebony', { smile: 'wide', jaw: 108 }), hair: hair('locs', BROWN) },
    shots: [
      shot('falls', wear('tee', '#f2ede2'), { turn: 0.5, x: -70, near: 0.84 }),
      shot('lake', wear('straps', '#e0673f'), { lean: 5 }),
    ],
  },
  vimbai: {
    look: { face: woman('honey', { smile: 'wide', earrings: GOLD }), hair: hair('curls', BROWN) },
    shots: [
      shot('sunset', wear('vneck', '#f1e3cf', { necklace: GOLD }), { turn: -0.4, lean: 4 }),
      shot('home', wear('turtleneck', '#39566e'), { smile: 'soft', turn: 0.3 }),
      shot('jacaranda', wear('straps', '#d95c54', { necklace: PEARL }), { lean: -4 }),
      shot('cafe', wear('denim', '#6485a4', { under: '#f4ede2' }), { smile: 'soft', x: 50 }),
      shot('lake', wear('tee', '#f0b24a'), { turn: 0.5, near: 0.9 }),
      shot('garden', wear('wrap', '#356f62', { print: '#f3c95c' }), { smile: 'calm', near: 1.08 }),
    ],
  },
  ruvarashe: {
    look: { face: woman('umber', { earrings: PEARL, jaw: 107 }), hair: hair('bun', BLACK, '#f2a65a') },
    shots: [
      shot('garden', wear('straps', '#f0e2cb', { necklace: GOLD }), { turn: 0.4, lean: -3, smile: 'wide' }),
      shot('home', wear('shirt', '#a8c3cf'), { turn: -0.3 }),
      shot('nyanga', wear('hoodie', '#7a9a6a'), { lean: 4, x: -50 }),
    ],
  },
  makanaka: {
    look: { face: woman('amber', { glasses: '#2a2230', smile: 'calm' }), hair: hair('afro', BROWN) },
    shots: [
      shot('home', wear('turtleneck', '#4f7d6b'), { turn: -0.3 }),
      shot('mural', wear('tee', '#f4e9d6'), { smile: 'wide', lean: 4 }),
    ],
  },
  sibongile: {
    look: { face: woman('ebony', { earrings: GOLD, jaw: 106, lips: '#8d2c3c' }), hair: hair('wrap', BLACK, '#e3a63a') },
    shots: [shot('mural', wear('wrap', '#24506a', { print: '#f0a24a', necklace: GOLD }), { turn: 0.4, smile: 'calm' })],
  },
  anesu: {
    look: { face: woman('chestnut', { cheek: 129, chin: 54, smile: 'wide' }), hair: hair('braids', BROWN) },
    shots: [shot('jacaranda', wear('hoodie', '#e8d9ee'), { lean: -5 })],
  },
  chiedza: {
    look: { face: woman('cocoa', { earrings: GOLD }), hair: hair('crop') },
    shots: [shot('sunset', wear('straps', '#f3e6d2', { necklace: GOLD }), { turn: -0.5, lean: 2, near: 1.14 })],
  },
  tsitsi: {
    look: { face: woman('honey', { smile: 'calm' }), hair: hair('bob', BROWN) },
    shots: [shot('cafe', wear('tee', '#5a6f86'), { turn: 0.3, near: 0.94 })],
  },
  yemurai: {
    look: { face: woman('umber', { smile: 'soft', jaw: 109 }), hair: hair('cornrows') },
    shots: [shot('lake', wear('shirt', '#f1ece2'), { turn: 0.5, lean: -2, near: 0.88, x: 50 })],
  },
  rutendo: {
    look: { face: woman('ebony', { smile: 'wide', cheek: 130, chin: 55, earrings: PEARL }), hair: hair('curls') },
    shots: [
      shot('home', wear('wrap', '#c0563f', { necklace: PEARL }), { lean: 3 }),
      shot('garden', wear('tee', '#f2d27a'), { turn: -0.4 }),
    ],
  },
  lindiwe: {
    look: { face: woman('amber', { freckles: true }), hair: hair('twists') },
    shots: [shot('balcony', wear('blazer', '#c9853f', { under: '#2b2a33' }), { turn: -0.4, lean: -2 })],
  },
  munashe: {
    look: { face: woman('chestnut', { smile: 'wide', earrings: GOLD }), hair: hair('braids') },
    shots: [shot('jacaranda', wear('straps', '#f5eadb', { necklace: GOLD }), { lean: 4, turn: 0.3, near: 1.1 })],
  },
  tatenda: {
    look: { face: woman('cocoa', { glasses: '#6a3a2c', smile: 'soft' }), hair: hair('bun') },
    shots: [shot('matobo', wear('shirt', '#d8c39a'), { turn: 0.3, near: 0.82, x: -60 })],
  },
  fadzai: {
    look: { face: woman('umber', { smile: 'wide' }), hair: hair('bun', BLACK, '#f08a6a') },
    shots: [
      shot('garden', wear('straps', '#e66a52', { necklace: GOLD }), { turn: -0.4 }),
      shot('lake', wear('hoodie', '#2f6f78'), { lean: 4 }),
    ],
  },
  shamiso: {
    look: { face: woman('chestnut', { lips: '#a3283c', earrings: GOLD, smile: 'calm' }), hair: hair('afro') },
    shots: [shot('balcony', wear('straps', '#8c1f3a', { necklace: GOLD }), { turn: 0.5, lean: -4 })],
  },
  nomsa: {
    look: { face: woman('honey', { freckles: true, smile: 'soft' }), hair: hair('locs', BROWN) },
    shots: [shot('matobo', wear('denim', '#4f6f8c', { under: '#e9dcc6' }), { turn: -0.3 })],
  },
  tanaka: {
    look: { face: woman('ebony', { smile: 'wide', jaw: 107 }), hair: hair('cornrows', BLACK, '#e9573f') },
    shots: [shot('mural', wear('tee', '#f6efe2'), { lean: -6, turn: 0.4, near: 1.1 })],
  },
  rumbidzai: {
    look: { face: woman('cocoa', { glasses: '#2c2630', earrings: PEARL }), hair: hair('bob') },
    shots: [shot('home', wear('blazer', '#39605a', { under: PEARL }), { turn: 0.2 })],
  },
  mufaro: {
    look: { face: woman('amber', { smile: 'soft', earrings: GOLD }), hair: hair('wrap', BLACK, '#4b7f8c') },
    shots: [shot('sunset', wear('denim', '#3f5f80', { under: '#f3e8d6' }), { turn: -0.4, lean: 3 })],
  },
  zanele: {
    look: { face: woman('ebony', { jaw: 110, smile: 'wide' }), hair: hair('braids', BLACK, '#f2a65a') },
    shots: [shot('sunset', wear('tee', '#f08a3c'), { turn: 0.3, lean: -3, near: 0.9, x: 40 })],
  },
  tinashe: {
    look: { face: man('chestnut', { glasses: '#22202a', beard: 'stubble' }), hair: hair('fade') },
    shots: [
      shot('home', wear('shirt', '#b9cfd8', broad), { turn: 0.3 }),
      shot('nyanga', wear('hoodie', '#c9563f', broad), { smile: 'wide' }),
    ],
  },
  takudzwa: {
    look: { face: man('ebony', { beard: 'moustache', smile: 'wide' }), hair: hair('fade') },
    shots: [shot('garden', wear('blazer', '#5a4634', { under: PEARL, ...broad }), { turn: -0.3 })],
  },
  nkosana: {
    look: { face: man('umber', { beard: 'full', smile: 'calm' }), hair: hair('locs') },
    shots: [shot('balcony', wear('tee', '#23303c', broad), { turn: 0.4 })],
  },
  kudakwashe: {
    look: { face: man('honey', { beard: 'stubble', smile: 'wide' }), hair: hair('twists', BROWN) },
    shots: [shot('nyanga', wear('shirt', '#5f7f5a', broad), { turn: -0.4, lean: 3 })],
  },
  simba: {
    look: { face: man('cocoa', { beard: 'full', smile: 'wide' }), hair: hair('bald') },
    shots: [shot('market', wear('shirt', '#f0ebe2', broad), { lean: -2 })],
  },
  tawanda: {
    look: { face: man('umber', { glasses: '#5a3828', beard: 'short' }), hair: hair('crop') },
    shots: [shot('matobo', wear('shirt', '#a9623f', broad), { turn: 0.3 })],
  },
  mthokozisi: {
    look: { face: man('ebony', { beard: 'short', smile: 'soft' }), hair: hair('afro') },
    shots: [shot('mural', wear('tee', '#d9cbb4', broad), { turn: -0.4 })],
  },
  ngoni: {
    look: { face: man('amber', { smile: 'wide' }), hair: hair('twists') },
    shots: [shot('balcony', wear('hoodie', '#d9a13a', broad), { lean: 6, turn: 0.3 })],
  },
  panashe: {
    look: {
      face: woman('chestnut', { jaw: 114, smile: 'soft', earrings: GOLD, brow: 1.2 }),
      hair: hair('crop', BROWN),
    },
    shots: [shot('cafe', wear('denim', '#37505f', { under: '#e8c46a' }), { turn: -0.3, lean: -3 })],
  },
  blessing: {
    look: { face: woman('cocoa', { earrings: GOLD, smile: 'wide', jaw: 108 }), hair: hair('bob', BROWN) },
    shots: [shot('lake', wear('vneck', '#f4ecdf', { necklace: GOLD }), { turn: 0.4, lean: 3 })],
  },
  danai: {
    look: { face: woman('honey', { smile: 'wide', freckles: true }), hair: hair('bun', BROWN) },
    shots: [shot('matobo', wear('shirt', '#8d9a6a'), { turn: -0.3, lean: -3, near: 0.86, x: 50 })],
  },
};
