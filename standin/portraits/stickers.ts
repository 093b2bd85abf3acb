/*
 * Draws stickers as complete SVG documents. Each drawing is a function that returns shapes on a
 * 512 square, and drawSticker wraps the one asked for in a filter. That filter widens the
 * silhouette by 11, fills it with white, adds a shadow and lays the drawing back on top. The view
 * box extends 24 units beyond the square on each side to leave room for the rim and the shadow.
 */
import { box, group, line, oval, path, times } from './brush';

/**
 * The markup in drawSticker writes its 512 out by hand, so the two have to change together.
 */
export const STICKER_SIZE = 512;

const INK = '#4a2438';

/** A friendly face, for whatever has none. */
const smile = (x: number, y: number, size = 1): string =>
  oval(x - 40 * size, y, 11 * size, 14 * size, INK) +
  oval(x + 40 * size, y, 11 * size, 14 * size, INK) +
  oval(x - 36 * size, y - 5 * size, 4 * size, 4 * size, '#ffffff') +
  oval(x + 44 * size, y - 5 * size, 4 * size, 4 * size, '#ffffff') +
  line(`M${x - 24 * size},${y + 22 * size} Q${x},${y + 50 * size} ${x + 24 * size},${y + 22 * size}`, INK, 9 * size) +
  oval(x - 70 * size, y + 22 * size, 15 * size, 10 * size, '#ff8a7a', 'opacity=".7"') +
  oval(x + 70 * size, y + 22 * size, 15 * size, 10 * size, '#ff8a7a', 'opacity=".7"');

/**
 * Centred on x 256, the middle of the square. The text goes into the markup as it stands, so it
 * must not contain characters such as < or &.
 */
const word = (text: string, y: number, colour: string): string =>
  `<text x="256" y="${y}" text-anchor="middle" font-family="Georgia, serif" font-weight="700" font-style="italic" font-size="92" fill="${colour}">${text}</text>`;

/**
 * Five petals, 72 degrees apart, close the circle, and the yellow centre is drawn last to cover
 * where they meet. SVG applies the transforms from right to left: the flower is scaled, then
 * turned, then moved, so x and y are not affected by the size.
 */
const petal = (x: number, y: number, turn: number, size: number): string =>
  group(
    times(5, (index) =>
      group(
        path('M0,0 C-34,-30 -24,-78 0,-84 C24,-78 34,-30 0,0Z', index % 2 ? '#9c7ad6' : '#b294e6'),
        `transform="rotate(${index * 72})"`,
      ),
    ) + oval(0, 0, 15, 15, '#ffe9a8'),
    `transform="translate(${x} ${y}) rotate(${turn}) scale(${size})"`,
  );

/**
 * The keys serve as the sticker names, so a new drawing is added here and nowhere else. A face
 * comes after the body it sits on.
 */
const drawings = {
  // Each ray is drawn pointing up from the origin, then turned by a multiple of 30 degrees and
  // moved to the sun's centre. The outer transform shrinks the sun to make room for the word, and
  // its shift of 28 keeps it centred: 28 + 0.89 * 256 is about 256.
  mhoro: () =>
    group(
      times(12, (index) =>
        group(path('M-20,-150 L0,-206 L20,-150Z', '#f6a93b'), `transform="translate(256 218) rotate(${index * 30})"`),
      ) +
        oval(256, 218, 140, 140, '#ffc94d') +
        smile(256, 206, 1.2),
      'transform="translate(28 -8) scale(0.89)"',
    ) + word('Mhoro!', 474, '#d9523f'),
  // The greens lie in two rows of three: the remainder gives the column and the division the row.
  // Piece 4 lands at 384 + 24 = 408, 318 + 20 = 338.
  sadza: () =>
    oval(256, 356, 214, 76, '#e7e0ec') +
    oval(256, 340, 214, 72, '#ffffff') +
    oval(256, 334, 168, 50, '#efe8f2') +
    path('M110,330 C96,200 180,132 256,132 C332,132 416,200 402,330 C340,362 172,362 110,330Z', '#fff7e6') +
    path(
      'M330,150 C390,190 410,260 402,330 C380,342 350,350 330,352 C370,290 366,210 330,150Z',
      '#ecdcc0',
      'opacity=".7"',
    ) +
    smile(250, 240, 1.15) +
    times(6, (index) =>
      oval(384 + (index % 3) * 24, 318 + Math.floor(index / 3) * 20, 22, 13, index % 2 ? '#5f9a4e' : '#7fb663'),
    ) +
    line('M190,96 q-16,-24 0,-46 M256,84 q-16,-24 0,-46 M322,96 q-16,-24 0,-46', '#d9c9d6', 11),
  heart: () =>
    path(
      'M256,452 C70,330 34,228 62,150 C92,70 206,62 256,156 C306,62 420,70 450,150 C478,228 442,330 256,452Z',
      '#e5484d',
    ) +
    path(
      'M256,452 C442,330 478,228 450,150 C440,122 420,104 396,96 C440,220 380,340 256,452Z',
      '#c5303f',
      'opacity=".6"',
    ) +
    line('M104,196 C106,150 134,124 168,122', '#ffb3a8', 20) +
    smile(256, 236, 1.25),
  // The wheels are drawn last so that they overlap the lower edge of the body, which ends at 372.
  kombi: () =>
    oval(256, 420, 210, 20, '#4a2438', 'opacity=".16"') +
    path('M66,160 C66,126 90,112 124,112 L380,112 C430,112 452,170 458,250 L460,372 L52,372 L56,200Z', '#f6efe4') +
    path('M54,262 L458,262 L460,372 L52,372Z', '#2f8a83') +
    box(88, 146, 92, 86, '#9bd0e6', 'rx="14"') +
    box(198, 146, 92, 86, '#9bd0e6', 'rx="14"') +
    path('M310,146 L384,146 C408,160 420,196 424,232 L310,232Z', '#b9e0f0') +
    smile(344, 300, 0.62) +
    path('M120,306 c-22,-26 -54,2 -24,30 l24,22 l24,-22 c30,-28 -2,-56 -24,-30Z', '#ffd24d') +
    [138, 374].map((x) => oval(x, 380, 44, 44, '#33222e') + oval(x, 380, 19, 19, '#d9cfd4')).join(''),
  // The leaves climb along the branch, 44 to the right and 48 up each time. Rotation names the
  // leaf's own centre, or it would swing around the canvas corner. Leaf 3 sits at 262, 276, turned
  // by -33 degrees.
  jacaranda: () =>
    path('M90,470 C180,380 300,330 420,110', 'none', 'stroke="#6b4a55" stroke-width="15" stroke-linecap="round"') +
    times(7, (index) =>
      oval(
        130 + index * 44,
        420 - index * 48,
        30,
        13,
        '#79a86a',
        `transform="rotate(${-60 + index * 9} ${130 + index * 44} ${420 - index * 48})"`,
      ),
    ) +
    petal(180, 190, 10, 1.15) +
    petal(330, 150, 40, 1.35) +
    petal(290, 310, 70, 1.2) +
    petal(150, 330, 25, 0.85) +
    petal(402, 268, 5, 0.9),
  // The handle comes before the cup, so the body hides its ends.
  tea: () =>
    oval(246, 432, 178, 30, '#e6d6cf') +
    line('M372,236 C456,226 456,340 360,340', '#d9523f', 27) +
    path('M104,190 L388,190 C388,330 350,424 246,424 C142,424 104,330 104,190Z', '#ee6f57') +
    path('M316,190 L388,190 C388,330 350,424 246,424 C300,390 322,300 316,190Z', '#cf4d3f', 'opacity=".55"') +
    oval(246, 190, 142, 30, '#ffe9d2') +
    oval(246, 194, 122, 21, '#b06a3a') +
    smile(238, 288, 1.08) +
    line(
      'M190,140 q-20,-28 0,-54 q18,-26 0,-50 M256,136 q-20,-28 0,-54 q18,-26 0,-50 M322,140 q-20,-28 0,-54',
      '#d9c3bd',
      12,
    ),
};

type StickerName = keyof typeof drawings;

/**
 * Object.keys is typed as plain strings, hence the cast. The names keep the order in which the
 * drawings are written.
 */
export const STICKERS = Object.keys(drawings) as StickerName[];

/** A drawing with the white edge that stickers have. */
export const drawSticker = (name: StickerName): string =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="512" height="512" viewBox="-24 -24 560 560">
    <defs><filter id="edge" x="-10%" y="-10%" width="120%" height="120%">
      <feMorphology in="SourceAlpha" operator="dilate" radius="11" result="wide"/>
      <feFlood flood-color="#ffffff"/><feComposite in2="wide" operator="in" result="rim"/>
      <feDropShadow in="rim" dx="0" dy="4" stdDeviation="5" flood-color="#3a2030" flood-opacity=".28" result="raised"/>
      <feMerge><feMergeNode in="raised"/><feMergeNode in="SourceGraphic"/></feMerge>
    </filter></defs>
    ${group(drawings[name](), 'filter="url(#edge)"')}
  </svg>`;
