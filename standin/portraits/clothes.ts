/*
 * Draws a body and what it wears as SVG text, with x 0 in the middle and y growing downwards to
 * BOTTOM. drawBody prepares what the garments share, such as skin, folds and the colours of light
 * and shade, and then calls the one entry of `parts` that fits. Cloth is cut wider than the body
 * and trimmed to its outline by a clip. The ids body, print and collar are fixed, so one SVG can
 * hold one body, and that SVG has to define the soft filters.
 */
import { group, line, mix, oval, path, times } from './brush';
import { type Face, lightOf, shadeOf } from './face';

export interface Clothes {
  kind: 'tee' | 'shirt' | 'blazer' | 'turtleneck' | 'straps' | 'vneck' | 'wrap' | 'hoodie' | 'denim';
  colour: string;
  /**
   * The cloth beneath an open jacket; the kinds other than blazer and denim don't look at it.
   */
  under?: string;
  /** A second colour for a printed cloth. */
  print?: string;
  /**
   * A colour. The hoodie, turtleneck, shirt and denim leave the necklace out even when it is set.
   */
  necklace?: string;
  broad?: boolean;
}

const BOTTOM = 640;

const bodyShape = (broad: boolean): string => {
  // The outline is scaled from this half width: at 250 the shoulder turns at x 200 and the hem
  // reaches 290.
  const s = broad ? 292 : 250;
  return `M-70,236 C-96,262 ${-s * 0.62},278 ${-s * 0.8},312 C${-s},346 ${-s - 22},460 ${-s - 40},${BOTTOM} L${s + 40},${BOTTOM} C${s + 22},460 ${s},346 ${s * 0.8},312 C${s * 0.62},278 96,262 70,236Z`;
};

export function drawBody(face: Face, clothes: Clothes): string {
  const broad = clothes.broad ?? false;
  const neck = broad ? 70 : 54;
  const { skin } = face;
  const body = bodyShape(broad);
  // A print changes only the fill. Shade and light are still mixed from the plain colour, so that
  // is needed as '#rrggbb' either way.
  const cloth = clothes.print ? 'url(#print)' : clothes.colour;
  const dark = mix(clothes.colour, '#1a1026', 0.42);
  const light = mix(clothes.colour, '#fff1da', 0.3);
  // Light lies on the left and the deeper shade on the right, to agree with the light on the face.
  const folds =
    path(
      `M40,250 C170,280 330,330 360,${BOTTOM} L60,${BOTTOM} C130,500 110,360 40,250Z`,
      dark,
      'opacity=".45" filter="url(#soft24)"',
    ) +
    path(`M-300,330 C-230,320 -190,360 -200,${BOTTOM} L-340,${BOTTOM}Z`, light, 'opacity=".3" filter="url(#soft24)"') +
    line(`M-190,380 C-170,450 -176,540 -160,${BOTTOM}`, dark, 7, 'opacity=".35" filter="url(#soft4)"') +
    line(`M196,372 C176,450 186,540 168,${BOTTOM}`, dark, 8, 'opacity=".5" filter="url(#soft4)"');
  // The neck starts at y 60, far above the chin that the face has near 186, so head and body
  // overlap without a gap. The shade under the chin is laid over it from y 120.
  const skinBody =
    path(
      `M${-neck},60 L${-neck},190 C${-neck},232 -90,262 -150,286 L-200,${BOTTOM} L200,${BOTTOM} L150,286 C90,262 ${neck},232 ${neck},190 L${neck},60Z`,
      skin,
    ) +
    path(
      `M${-neck - 4},120 L${neck + 4},120 L${neck + 4},214 C40,250 -20,246 ${-neck - 4},196Z`,
      shadeOf(skin),
      'opacity=".72" filter="url(#soft6)"',
    ) +
    line('M-16,300 C-60,284 -100,284 -140,292', shadeOf(skin), 5, 'opacity=".4" filter="url(#soft2)"') +
    line('M16,300 C60,284 100,284 140,292', shadeOf(skin), 5, 'opacity=".5" filter="url(#soft2)"') +
    oval(-66, 308, 46, 9, lightOf(skin), 'opacity=".3" filter="url(#soft6)"');
  const necklace = clothes.necklace
    ? line('M-62,238 C-44,320 44,320 62,238', clothes.necklace, 3.5) + oval(0, 304, 7, 8, clothes.necklace)
    : '';
  const clip = `<clipPath id="body"><path d="${body}"/></clipPath>`;
  const pattern = clothes.print ? printPattern(clothes.colour, clothes.print) : '';
  // Folds go over the cloth and under `more`, and the clip cuts all three to the body. That is why
  // a cut may run out to x 400.
  const wear = (cut: string, more = '') => group(path(cut, cloth) + folds + more, 'clip-path="url(#body)"');
  // Follows the width of the neck: half the collar is 62 at the top and 84 at the foot for a neck
  // of 54, and 78 and 100 for the broad one of 70.
  const collar = `M${-neck - 8},176 C-30,198 30,198 ${neck + 8},176 C${neck + 12},220 ${neck + 16},240 ${neck + 30},262 C40,292 -40,292 ${-neck - 30},262 C${-neck - 16},240 ${-neck - 12},220 ${-neck - 8},176Z`;
  // The neckline is set in between x -90 and 90, so it has to run from left to right. The shirt's
  // 'L-88,226 L0,330 L88,226' opens a V down to y 330.
  const whole = (neckline: string) => `M-400,200 L-90,200 ${neckline} L90,200 L400,200 L400,${BOTTOM} L-400,${BOTTOM}Z`;
  const round = 'L-86,236 C-70,306 70,306 86,236';
  // Functions, so that only the chosen garment is built. The Record type makes a new kind without
  // an entry fail the type check.
  const parts: Record<Clothes['kind'], () => string> = {
    tee: () =>
      skinBody + necklace + wear(whole(round), line('M-86,240 C-70,308 70,308 86,240', dark, 8, 'opacity=".55"')),
    hoodie: () =>
      skinBody +
      wear(whole('L-80,230 C-60,292 60,292 80,230')) +
      path('M-108,214 C-150,250 -120,330 -14,348 C-60,300 -78,260 -76,222Z', light) +
      path('M108,214 C150,250 120,330 14,348 C60,300 78,260 76,222Z', dark) +
      line('M-34,340 l-6,90 M34,340 l8,84', '#f6efe6', 6),
    // The collar rises above the body's outline, where wear would cut it off, so it is laid on
    // afterwards with a clip of its own that holds its shade in.
    turtleneck: () =>
      skinBody +
      wear(whole('L-90,220 L90,220')) +
      `<clipPath id="collar"><path d="${collar}"/></clipPath>` +
      path(collar, cloth) +
      group(
        path(`M14,150 L${neck + 40},150 L${neck + 40},300 L30,300Z`, dark, 'opacity=".5" filter="url(#soft14)"'),
        'clip-path="url(#collar)"',
      ) +
      line(`M${-neck - 16},222 C-30,246 30,246 ${neck + 16},222`, dark, 4, 'opacity=".4"'),
    vneck: () =>
      skinBody +
      necklace +
      wear(whole('L-92,232 L-6,384 L6,384 L92,232'), line('M-80,252 L0,390 L80,252', light, 8, 'opacity=".6"')),
    // The whole outline is filled with skin first, because skinBody is narrower than the
    // shoulders. The cloth begins only around y 400 and goes without the folds.
    straps: () =>
      path(body, skin) +
      skinBody +
      group(
        path(
          `M60,260 C200,290 320,340 340,${BOTTOM} L150,${BOTTOM} C190,480 150,360 60,260Z`,
          shadeOf(skin),
          'opacity=".5" filter="url(#soft24)"',
        ) + oval(-176, 344, 60, 40, lightOf(skin), 'opacity=".38" filter="url(#soft24)"'),
        'clip-path="url(#body)"',
      ) +
      necklace +
      group(
        path(`M-168,430 C-110,392 -50,410 0,426 C50,410 110,392 168,430 L250,${BOTTOM} L-250,${BOTTOM}Z`, cloth) +
          path(
            `M30,420 C110,392 150,410 168,430 L250,${BOTTOM} L90,${BOTTOM}Z`,
            dark,
            'opacity=".4" filter="url(#soft14)"',
          ) +
          line('M-150,424 L-128,268', cloth, 17) +
          line('M150,424 L128,268', dark, 17),
        'clip-path="url(#body)"',
      ),
    wrap: () =>
      skinBody +
      necklace +
      wear(
        whole('L-96,226 L24,414 L40,400 L96,226'),
        line('M-80,250 L30,420', light, 8, 'opacity=".55"') +
          line('M82,250 C78,310 56,374 34,412', dark, 8, 'opacity=".5"'),
      ),
    // The four buttons are 74 apart, from y 380 to 602, so the last one still lies above the hem
    // at 640.
    shirt: () =>
      skinBody +
      wear(whole('L-88,226 L0,330 L88,226')) +
      path('M-74,222 C-106,240 -108,270 -92,304 L-34,330 L-4,334 C-36,304 -62,270 -74,222Z', light) +
      path('M74,222 C106,240 108,270 92,304 L34,330 L4,334 C36,304 62,270 74,222Z', mix(clothes.colour, dark, 0.35)) +
      line(`M0,336 L0,${BOTTOM}`, dark, 4, 'opacity=".5"') +
      times(4, (index) => oval(0, 380 + index * 74, 6, 6, mix(clothes.colour, '#ffffff', 0.6))),
    // Denim and blazer share one drawing and differ only in the necklace.
    denim: () => jacket(skinBody, clothes, wear, whole(round), light, dark),
    blazer: () => jacket(skinBody + necklace, clothes, wear, whole(round), light, dark),
  };
  // The definitions travel with the garment, since its fills and clips refer to them by id.
  return clip + pattern + parts[clothes.kind]();
}

function jacket(
  skinBody: string,
  clothes: Clothes,
  wear: (cut: string, more?: string) => string,
  inner: string,
  light: string,
  dark: string,
): string {
  const under = clothes.under ?? '#f4ece2';
  // From back to front: skin, inner cloth, the edge of its neckline, then the jacket, whose
  // opening narrows from 96 to 34 on either side of the middle. The lapels come last and cover the
  // edges of that opening, light on the left and dark on the right.
  return (
    skinBody +
    group(path(inner, under), 'clip-path="url(#body)"') +
    line('M-76,256 C-60,302 60,302 76,256', mix(under, '#3a2a3a', 0.3), 5, 'opacity=".45"') +
    wear(
      `M-400,200 L-96,200 C-92,330 -60,470 -34,${BOTTOM} L34,${BOTTOM} C60,470 92,330 96,200 L400,200 L400,${BOTTOM} L-400,${BOTTOM}Z`,
    ) +
    path(
      `M-84,246 C-118,262 -146,310 -136,372 L-104,380 L-120,404 C-90,480 -62,560 -40,${BOTTOM} L-34,${BOTTOM} C-52,480 -78,340 -84,246Z`,
      light,
    ) +
    path(
      `M84,246 C118,262 146,310 136,372 L104,380 L120,404 C90,480 62,560 40,${BOTTOM} L34,${BOTTOM} C52,480 78,340 84,246Z`,
      dark,
    )
  );
}

/** A cloth with rings and leaves, as they are sold by the metre. */
function printPattern(ground: string, colour: string): string {
  // userSpaceOnUse keeps the tile at 86 units whatever it fills, so body and collar carry the same
  // print. The leaves sit in the four corners and meet those of the neighbouring tiles.
  return `<pattern id="print" width="86" height="86" patternUnits="userSpaceOnUse" patternTransform="rotate(18)">
    <rect width="86" height="86" fill="${ground}"/>
    <circle cx="43" cy="43" r="25" fill="none" stroke="${colour}" stroke-width="7"/>
    <circle cx="43" cy="43" r="10" fill="${mix(colour, '#fff3d0', 0.5)}"/>
    <path d="M0,0 q20,6 24,24 q-20,-4 -24,-24 M86,86 q-20,-6 -24,-24 q20,4 24,24 M86,0 q-6,20 -24,24 q4,-20 24,-24 M0,86 q6,-20 24,-24 q-4,20 -24,24" fill="${mix(ground, '#ffffff', 0.55)}"/>
  </pattern>`;
}
