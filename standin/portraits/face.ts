/*
 * Builds a head as SVG text around x 0, with y growing downwards and the eyes near y 0. drawFace
 * lays the parts from back to front: ears, skin, shading with freckles and beard, then eyes,
 * brows, nose, mouth and glasses. A turn slides the features sideways while the outline stays
 * where it is. Shades are mixed from the colours of skin and hair, which have to be '#rrggbb'. Ids
 * such as head, gap and eye1 are fixed, so one SVG can hold one face, and it has to define the
 * soft filters.
 */
import { group, line, mix, oval, path } from './brush';

export interface Face {
  skin: string;
  /** Half the width of the cheeks, the jaw and the chin. */
  cheek?: number;
  jaw?: number;
  chin?: number;
  /** Which way the head turns, from -1 to 1. */
  turn?: number;
  /**
   * Without a colour of its own, the mouth takes one that is mixed from the skin.
   */
  lips?: string;
  smile?: 'soft' | 'wide' | 'calm';
  /**
   * Works in three places: a winged liner, thinner brows and more shine on closed lips.
   */
  lashes?: boolean;
  /**
   * A factor for the thickness of the brows, 1 when left out.
   */
  brow?: number;
  beard?: 'none' | 'stubble' | 'short' | 'full' | 'moustache';
  /**
   * Brows and beard are mixed from this colour too.
   */
  hair: string;
  /**
   * The colour of the rims; without it no glasses are drawn.
   */
  glasses?: string;
  earrings?: string;
  freckles?: boolean;
}

/**
 * Not quite the lowest point: the curve of the chin starts and ends at y 170 with both control
 * points at 194, so it comes down to 170 / 4 + 194 * 3 / 4 = 188.
 */
const CHIN_Y = 186;

/**
 * Shade and light lean towards a dark red and a warm peach instead of black and white, so they
 * keep some colour on any skin.
 */
export const shadeOf = (skin: string): string => mix(skin, '#2a0f1c', 0.38);
export const lightOf = (skin: string): string => mix(skin, '#ffd2a6', 0.42);

/**
 * The widths are halves, mirrored about x 0, so the default cheek of 125 makes a head 250 wide.
 * The turn is not looked at. The last curve has to end where the first began, at minus cheek and y
 * -46.
 */
export function headShape({ cheek = 125, jaw = 112, chin = 50 }: Face): string {
  return `M${-cheek},-46 C${-cheek - 1},36 ${-jaw},112 ${-chin},170 C${-chin * 0.55},${CHIN_Y + 8} ${chin * 0.55},${CHIN_Y + 8} ${chin},170
    C${jaw},112 ${cheek + 1},36 ${cheek},-46 C${cheek - 2},-150 70,-196 0,-196 C-70,-196 ${-cheek + 2},-150 ${-cheek},-46Z`;
}

/**
 * `side` is -1 for the eye on the left and 1 for the one on the right. Multiplying by it mirrors
 * the drawing, so one set of numbers does for both.
 */
function eye(x: number, side: 1 | -1, face: Face, narrow: number): string {
  const w = 31 * narrow;
  // A smile pushes the lower lid up, which makes the eye less open.
  const smile = face.smile === 'wide' ? 3.5 : face.smile === 'soft' ? 1.5 : 0;
  // The inner corner is the one by the nose: for the left eye at x -54 and full width it is -54 +
  // 31 = -23, and the outer one is -85.
  const [inner, outer] = [x - side * w, x + side * w];
  // The outer corner stands a little higher than the inner one.
  const upper = `M${inner},3 C${x - side * w * 0.62},-17 ${x + side * w * 0.35},-20 ${outer},-1`;
  // Goes back along the lower lid to the inner corner, closing the outline that `upper` begins.
  const shape = `${upper} C${x + side * w * 0.5},${13 - smile} ${x - side * w * 0.45},${15 - smile} ${inner},3Z`;
  // Each side needs an id of its own, or both eyes would be cut by the same clip.
  const id = `eye${side}`;
  // The iris moves up to 3 further than the eye around it, so that the gaze follows the turn.
  const look = x + (face.turn ?? 0) * 3;
  const dark = shadeOf(face.skin);
  // With lashes the liner is a filled shape that ends 8 beyond the outer corner; without them it
  // is a plain stroke along the upper lid.
  const liner = face.lashes
    ? path(
        `M${inner},3 C${x - side * w * 0.62},-20 ${x + side * w * 0.35},-25 ${outer + side * 8},-9 C${x + side * w * 0.6},-16 ${x - side * w * 0.4},-15 ${inner},3Z`,
        '#1b0f14',
      )
    : line(upper, '#1d1014', 3.8);
  // The iris is 32 high, more than the opening, so the clip lets the lids cover it above and
  // below. The liner comes after that group, because the clip would cut off its outer half and the
  // wing.
  return (
    `<clipPath id="${id}"><path d="${shape}"/></clipPath>` +
    oval(x, -6, w + 10, 22, dark, 'opacity=".3" filter="url(#soft6)"') +
    path(shape, '#f1e6df') +
    group(
      oval(look, -3, 16, 16, '#24120e') +
        oval(look, 1, 12, 11, '#6b3d26', 'opacity=".7"') +
        oval(look, -3, 7, 7, '#0e0606') +
        oval(look - 5.5, -8, 4, 4, '#ffffff') +
        oval(look + 5, 3, 2, 2, '#ffffff', 'opacity=".55"') +
        path(
          `${upper} l0,6 C${x + side * w * 0.35},-10 ${x - side * w * 0.6},-5 ${inner},11Z`,
          '#3a1a1a',
          'opacity=".32"',
        ),
      `clip-path="url(#${id})"`,
    ) +
    liner +
    line(
      `M${inner + side * 5},-11 C${x - side * w * 0.4},-25 ${x + side * w * 0.4},-28 ${outer},-15`,
      dark,
      2.4,
      'opacity=".6"',
    ) +
    line(
      `M${inner + side * 12},${17 - smile} Q${x + side * 6},${22 - smile} ${outer - side * 5},${10 - smile}`,
      dark,
      2.2,
      'opacity=".32"',
    )
  );
}

function brow(x: number, side: 1 | -1, face: Face, narrow: number): string {
  const w = 36 * narrow;
  // The same factor gives a thinner brow with lashes: 1.2 makes 9.6 with them and 12.6 without.
  const thick = (face.brow ?? 1) * (face.lashes ? 8 : 10.5);
  // The brow reaches further outwards than inwards from the middle of the eye, about 40 against 32
  // at full width.
  const [inner, outer] = [x - side * w * 0.9, x + side * w * 1.12];
  return path(
    `M${inner},-44 C${x - side * 14},${-52 - thick * 0.5} ${x + side * 14},${-59 - thick * 0.2} ${outer},-36
     C${x + side * 14},${-52 + thick * 0.3} ${x - side * 10},${-48 + thick * 0.4} ${inner},${-44 + thick * 0.8}Z`,
    mix(face.hair, '#1a0d0c', 0.5),
    'opacity=".88" filter="url(#soft1)"',
  );
}

function nose(x: number, face: Face): string {
  const dark = shadeOf(face.skin);
  const nostril = mix(dark, '#160609', 0.5);
  // The bridge is lit left of the middle and the flank shaded on the right. The small shine on the
  // tip comes last, so that no shade dulls it.
  return (
    oval(x - 4, 22, 8, 40, lightOf(face.skin), 'opacity=".45" filter="url(#soft6)"') +
    path(
      `M${x + 8},-20 C${x + 12},20 ${x + 34},48 ${x + 32},66 L${x + 8},70Z`,
      dark,
      'opacity=".3" filter="url(#soft6)"',
    ) +
    oval(x, 74, 30, 7, dark, 'opacity=".5" filter="url(#soft4)"') +
    oval(x, 58, 18, 14, mix(face.skin, lightOf(face.skin), 0.35), 'opacity=".55" filter="url(#soft4)"') +
    line(`M${x - 27},54 C${x - 35},66 ${x - 27},77 ${x - 16},72`, dark, 3, 'opacity=".6"') +
    line(`M${x + 27},54 C${x + 35},66 ${x + 27},77 ${x + 16},72`, dark, 3, 'opacity=".75"') +
    line(`M${x - 17},71 q7,-5 12,1`, nostril, 3.6, 'opacity=".75"') +
    line(`M${x + 17},71 q-7,-5 -12,1`, nostril, 3.6, 'opacity=".75"') +
    oval(x - 4, 52, 7, 5, '#ffe9d2', 'opacity=".42" filter="url(#soft2)"')
  );
}

function mouth(x: number, face: Face): string {
  const lips = face.lips ?? mix(face.skin, '#b0404e', 0.4);
  // The upper lip is mixed darker and the lower one lighter, which sets them apart without an
  // outline.
  const [upper, lower] = [mix(lips, '#3a0f1a', 0.2), mix(lips, '#ffb9a0', 0.12)];
  const y = 117;
  // w is half the width, and lift is how far the corners stand above y 117: a wide smile has them
  // at y 106, a calm one at 115.
  const { w, lift } = { wide: { w: 52, lift: 11 }, soft: { w: 46, lift: 7 }, calm: { w: 42, lift: 2 } }[
    face.smile ?? 'soft'
  ];
  const [left, right] = [`${x - w},${y - lift}`, `${x + w},${y - lift}`];
  // The top edge of the lips from left to right, with its dip in the middle at y 103. It has no
  // starting point of its own, so a path that uses it must first move to `left`.
  const bow = `C${x - 26},${y - 12} ${x - 13},${y - 21} ${x},${y - 14} C${x + 13},${y - 21} ${x + 26},${y - 12} ${right}`;
  const dark = shadeOf(face.skin);
  const around =
    line(`M${x - w - 9},${y - lift - 9} q-5,9 2,18`, dark, 3, 'opacity=".42" filter="url(#soft1)"') +
    line(`M${x + w + 9},${y - lift - 9} q5,9 -2,18`, dark, 3, 'opacity=".5" filter="url(#soft1)"');
  const under = oval(x, y + 35, 27, 6, dark, 'opacity=".42" filter="url(#soft4)"');
  if (face.smile === 'wide') {
    // The opening ends 5 inside the corners, so that a rim of lip is left. It serves twice, as the
    // dark ground and as the clip for the teeth, which are drawn wider than it.
    const gap = `M${x - w + 5},${y - lift + 2} C${x - 22},${y - 6} ${x + 22},${y - 6} ${x + w - 5},${y - lift + 2} C${x + 26},${y + 20} ${x - 26},${y + 20} ${x - w + 5},${y - lift + 2}Z`;
    return (
      under +
      path(`M${left} ${bow} C${x + 34},${y + 38} ${x - 34},${y + 38} ${left}Z`, lower) +
      path(`M${left} ${bow} C${x + 24},${y - 4} ${x - 24},${y - 4} ${left}Z`, upper) +
      path(gap, '#43121c') +
      `<clipPath id="gap"><path d="${gap}"/></clipPath>` +
      group(
        path(
          `M${x - w},${y - 18} H${x + w} L${x + w * 0.8},${y + 3} Q${x},${y + 15} ${x - w * 0.8},${y + 3}Z`,
          '#fbf5f0',
        ) +
          [-25, -12.5, 0, 12.5, 25]
            .map((offset) => line(`M${x + offset},${y - 8} v16`, '#cdbfba', 1, 'opacity=".55"'))
            .join('') +
          path(`M${x - w},${y - 18} H${x + w} V${y - 8} Q${x},${y + 1} ${x - w},${y - 8}Z`, '#7a3a40', 'opacity=".22"'),
        'clip-path="url(#gap)"',
      ) +
      oval(x - 3, y + 22, 17, 2.8, '#ffffff', 'opacity=".34" filter="url(#soft2)"') +
      around
    );
  }
  // Runs from right to left, so that it can follow `bow` and close the upper lip. The dark line
  // between the lips uses it again, starting from `right`.
  const parting = `C${x + 26},${y + 3} ${x + 11},${y - 1} ${x},${y + 2} C${x - 11},${y - 1} ${x - 26},${y + 3} ${left}`;
  return (
    under +
    path(
      `M${left} C${x - 20},${y + 1} ${x + 20},${y + 1} ${right} C${x + 30},${y + 31} ${x - 30},${y + 31} ${left}Z`,
      lower,
    ) +
    path(`M${left} ${bow} ${parting}Z`, upper) +
    line(`M${right} ${parting}`, mix(lips, '#2a0a14', 0.5), 2.8) +
    oval(x - 4, y + 13, 15, 3, '#ffffff', `opacity="${face.lashes ? 0.3 : 0.14}" filter="url(#soft2)"`) +
    around
  );
}

function beard(face: Face, x: number): string {
  const colour = mix(face.hair, '#160c0b', 0.3);
  const kind = face.beard ?? 'none';
  if (kind === 'none') return '';
  const moustache = path(
    `M${x - 44},${104} C${x - 30},84 ${x - 10},82 ${x},88 C${x + 10},82 ${x + 30},84 ${x + 44},104 C${x + 24},98 ${x + 10},97 ${x},99 C${x - 10},97 ${x - 24},98 ${x - 44},104Z`,
    colour,
  );
  if (kind === 'moustache') return group(moustache, 'opacity=".9"');
  // The notch around the mouth moves with x, while the sides stay at 130 like the outline of the
  // head. The shape is larger than the jaw and counts on the head's clip in drawFace to trim it.
  const chinBeard = `M-130,0 C-124,30 -112,58 -92,78 C-74,92 -58,92 ${x - 46},94 C${x - 52},118 ${x - 34},140 ${x},142 C${x + 34},140 ${x + 52},118 ${x + 46},94
    C58,92 74,92 92,78 C112,58 124,30 130,0 L150,220 L-150,220Z`;
  const opacity = kind === 'stubble' ? 0.34 : kind === 'short' ? 0.82 : 0.96;
  // The opacity is set on the group, so places where the parts overlap don't come out darker.
  // 'short' and 'full' have the same shape and differ only in strength; stubble is fainter and
  // more blurred.
  return group(
    path(chinBeard, colour) + moustache + path(`M${x - 9},138 L${x + 9},138 L${x + 5},152 L${x - 5},152Z`, colour),
    `opacity="${opacity}" filter="url(#${kind === 'stubble' ? 'soft6' : 'soft2'})"`,
  );
}

function glasses(face: Face, left: number, right: number): string {
  if (!face.glasses) return '';
  const rim = (x: number) =>
    `<rect x="${x - 41}" y="-31" width="82" height="62" rx="27" fill="#ffffff" fill-opacity=".08" stroke="${face.glasses}" stroke-width="6"/>` +
    line(`M${x - 22},-14 l14,-9`, '#ffffff', 4, 'opacity=".35"');
  // The bridge joins the inner edges of the rims, 41 from the middle of each lens. The arms end at
  // x 130 whatever the turn, since the ears don't move either.
  return (
    rim(left) +
    rim(right) +
    line(`M${left + 41},-6 Q${(left + right) / 2},-16 ${right - 41},-6`, face.glasses, 6) +
    line(`M${left - 41},-8 L-130,-16 M${right + 41},-8 L130,-16`, face.glasses, 5)
  );
}

const ear = (side: 1 | -1, face: Face): string => {
  // Centred just past the cheek, so the head, which is drawn later, covers the inner half of the
  // ear.
  const x = side * ((face.cheek ?? 125) + 1);
  const ring = face.earrings
    ? oval(x + side * 2, 66, 11, 15, 'none', `stroke="${face.earrings}" stroke-width="5"`) +
      oval(x + side * 2, 48, 4, 4, face.earrings)
    : '';
  // The ear on the right is turned from the light and takes more of the dark colour, 0.45 against
  // 0.2.
  return (
    oval(x, 14, 14, 29, mix(face.skin, shadeOf(face.skin), side > 0 ? 0.45 : 0.2)) +
    line(`M${x + side * 4},-3 q${side * 6},15 ${-side * 2},30`, shadeOf(face.skin), 3.5, 'opacity=".6"') +
    ring
  );
};

/** A head that looks at the viewer; the light comes from the upper left. */
export function drawFace(face: Face): string {
  const turn = face.turn ?? 0;
  // At a full turn to the right the features move by 15, which puts the eyes at x -39 and 69.
  const shift = turn * 15;
  const [left, right] = [-54 + shift, 54 + shift];
  // The eye and brow on the side that the head turns to get narrower: at a turn of 0.5 the right
  // ones are 0.95 wide and the left ones stay at 1.
  const narrow = (side: 1 | -1) => 1 - Math.max(0, side * turn) * 0.1;
  const shade = shadeOf(face.skin);
  const shape = headShape(face);
  // The places are fixed and the heights scattered by the index: 36, 43, 50, then 41, as 21 % 16
  // is 5. No random numbers are used, so a face keeps its freckles.
  const freckles = [-70, -58, -46, -64, 44, 58, 66, 72]
    .map((x, index) => oval(x + shift, 36 + ((index * 7) % 16), 2.2, 2, shade, 'opacity=".55"'))
    .join('');
  // Shading and beard reach past the outline and so sit inside the head's clip, while the parts
  // from the eyes on are laid over it uncut. The nose moves a quarter more than the rest, up to
  // 18.75, because it stands out furthest from the head.
  return (
    ear(-1, face) +
    ear(1, face) +
    `<clipPath id="head"><path d="${shape}"/></clipPath>` +
    path(shape, face.skin) +
    group(
      path('M10,-220 L180,-220 L180,240 L30,240 C86,150 92,60 78,-40Z', shade, 'opacity=".5" filter="url(#soft24)"') +
        oval(0, 214, 130, 44, shade, 'opacity=".55" filter="url(#soft14)"') +
        oval(-34 + shift, -96, 62, 42, lightOf(face.skin), 'opacity=".55" filter="url(#soft24)"') +
        oval(-72 + shift, 44, 34, 24, lightOf(face.skin), 'opacity=".5" filter="url(#soft14)"') +
        oval(-70 + shift, 62, 34, 20, '#e0604f', 'opacity=".17" filter="url(#soft14)"') +
        oval(72 + shift, 62, 32, 20, '#d85246', 'opacity=".14" filter="url(#soft14)"') +
        oval(-4 + shift, 160, 20, 12, lightOf(face.skin), 'opacity=".4" filter="url(#soft6)"') +
        (face.freckles ? freckles : '') +
        beard(face, shift),
      'clip-path="url(#head)"',
    ) +
    eye(left, -1, face, narrow(-1)) +
    eye(right, 1, face, narrow(1)) +
    brow(left, -1, face, narrow(-1)) +
    brow(right, 1, face, narrow(1)) +
    nose(shift * 1.25, face) +
    mouth(shift, face) +
    glasses(face, left, right)
  );
}
