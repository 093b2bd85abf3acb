/*
 * Turns a hair description into SVG markup, split into a layer that belongs behind the body and
 * one that belongs over the face. Control enters at drawHair, which picks a drawing function from
 * a table by the hair's kind; those functions share small helpers for clouds, caps and strands.
 * Coordinates are local to the head: x is 0 on its middle line and y grows downward, so the crown
 * has negative y. Randomness comes from the generator passed in, so the order of draws decides the
 * result.
 */
import { between, group, line, mix, oval, path, type Random, times } from './brush';
import { type Face, headShape } from './face';

export type HairKind =
  'afro' | 'fade' | 'crop' | 'braids' | 'cornrows' | 'bun' | 'wrap' | 'locs' | 'twists' | 'bob' | 'curls' | 'bald';

export interface Hair {
  kind: HairKind;
  colour: string;
  /** The cloth of a headwrap, or the beads and ties of braids. */
  accent?: string;
}

/**
 * Both strings must get the same lean transform from the caller, otherwise the back hair comes
 * apart from the front. An empty behind means nothing shows past the head or shoulders.
 */
interface Drawn {
  behind: string;
  front: string;
}

/** A round cloud of hair with a soft, uneven edge. */
function cloud(
  random: Random,
  { x, y, rx, ry, colour, curls }: { x: number; y: number; rx: number; ry: number; colour: string; curls: number },
): string {
  const light = mix(colour, '#c98a5e', 0.3);
  // The 46 bumps sit 8 units inside the ellipse with radii from 15 to 24, so they stick out about
  // 7 to 16 units. For the afro's rx of 214 the sides reach roughly 221 to 230, which any change
  // of placement has to allow for.
  const edge = times(46, (index) => {
    const angle = (index / 46) * Math.PI * 2;
    const size = between(random, 15, 24);
    return oval(x + Math.cos(angle) * (rx - 8), y + Math.sin(angle) * (ry - 8), size, size, colour);
  });
  const texture = times(curls, () => {
    // The square root spreads curls evenly over the area. A draw of 0.25 gives a distance of 0.5,
    // so a quarter of the curls fall in the inner half of the radius, which holds a quarter of the
    // area. Without it they would crowd the centre.
    const [angle, far] = [random() * Math.PI * 2, Math.sqrt(random())];
    const [cx, cy] = [x + Math.cos(angle) * rx * far, y + Math.sin(angle) * ry * far];
    const size = between(random, 5, 10);
    // Curls up and to the left count as lit, as if light came from there. One that is 50 units
    // right of the centre is dark at any height.
    const isLit = cx - x < 20 && cy - y < 30;
    return line(
      `M${cx - size},${cy} a${size},${size} 0 1 1 ${size},${size}`,
      isLit ? light : mix(colour, '#000000', 0.45),
      2.6,
      `opacity="${isLit ? 0.5 : 0.55}"`,
    );
  });
  return oval(x, y, rx, ry, colour) + edge + texture;
}

/** The part of the head that hair covers, down to the hairline. */
const cap = (hairline: number, temple: number, lift = 8): string =>
  `M${-128 - lift},${temple} C${-138 - lift},-150 -84,${-206 - lift} 0,${-208 - lift} C84,${-206 - lift} ${138 + lift},-150 ${128 + lift},${temple}
   C120,${temple - 40} 112,${hairline + 26} 84,${hairline + 6} C40,${hairline - 8} -40,${hairline - 8} -84,${hairline + 6} C-112,${hairline + 26} -120,${temple - 40} ${-128 - lift},${temple}Z`;

/**
 * Three strokes on one path: a dark one 2 units wider that leaves a 1-unit outline on each side,
 * the colour itself, then a dashed highlight. Width 10 gives strokes of 12, 10 and 3.4, with
 * dashes of 5 and gaps of 7.5 that suggest plaiting.
 */
const strand = (d: string, colour: string, width: number): string =>
  line(d, mix(colour, '#000000', 0.5), width + 2) +
  line(d, colour, width) +
  line(d, mix(colour, '#d69a6b', 0.38), width * 0.34, `opacity=".7" stroke-dasharray="${width * 0.5} ${width * 0.75}"`);

function braids(random: Random, { colour, accent }: Hair, thick: number, length: number): Drawn {
  // Thinner strands need more of them to fill the same width: thickness 10 gives 8 a side and 16
  // gives 5. At a step of 0.92 thicknesses they overlap slightly, and both spread from 96 to about
  // 160 or 155.
  const count = Math.round(84 / thick);
  const fall = (side: 1 | -1, start: number, amount: number) =>
    times(amount, (index) => {
      const out = start + index * thick * 0.92;
      // Here length is the y of the tips, not a distance from the scalp. Each strand further out
      // ends 9 units higher, before the random shift.
      const end = length - index * 9 + between(random, -26, 16);
      const x = side * out;
      const d = `M${x * 0.5},-188 C${x * 1.02},-170 ${x * 1.1},-60 ${x * 1.08},40 S${x * 1.16 + between(random, -8, 8)},${end * 0.7} ${x * 1.08},${end}`;
      // Beads go on indexes 1, 4 and 7, so a front fall of three strands has one bead a side.
      // Without an accent there are none.
      const bead = accent && index % 3 === 1 ? oval(x * 1.08, end - 16, thick * 0.75, thick * 0.6, accent) : '';
      return strand(d, colour, thick) + bead;
    });
  // Strands from x -120 to 120 run from the crown to the hairline. Their ends drop with the square
  // of x, from -132 in the middle to about -72 at the sides. Thickness is capped at 12 because
  // they are only about 16 units apart there.
  const scalp = times(17, (index) => {
    const x = -120 + index * 15;
    return strand(
      `M${x * 0.2},-212 C${x * 0.7},-204 ${x},-176 ${x * 1.07},${-132 + Math.abs(x) ** 2 * 0.0042}`,
      colour,
      Math.min(thick, 12),
    );
  });
  // The dark panel goes first so that gaps between the back strands show shadow, not the scene.
  // Three strands a side go in front and hang over the clothes.
  return {
    behind:
      path('M-130,-60 C-140,-214 140,-214 130,-60 L140,330 L-140,330Z', mix(colour, '#000000', 0.45)) +
      fall(-1, 96, count) +
      fall(1, 96, count),
    front: path(cap(-130, -34), colour) + scalp + fall(-1, 122, 3) + fall(1, 122, 3),
  };
}

/**
 * The Record type makes the compiler demand an entry here for each new kind. Only fade reads the
 * face, to follow its outline.
 */
const drawers: Record<HairKind, (random: Random, hair: Hair, face: Face) => Drawn> = {
  bald: () => ({ behind: '', front: oval(-38, -140, 44, 22, '#fff1df', 'opacity=".28" filter="url(#soft14)"') }),
  // The clip keeps the blurred layer, which gives the soft sides, from spilling past the head. It
  // is scaled by 1.008 so that the hair just covers the head's edge.
  fade: (random, { colour }, face) => ({
    behind: '',
    front:
      `<clipPath id="scalp"><path d="${headShape(face)}" transform="translate(0 -1) scale(1.008)"/></clipPath>` +
      group(
        path(
          'M-150,-20 L-150,-230 L150,-230 L150,-20 C128,-60 122,-94 100,-116 C60,-132 -60,-132 -100,-116 C-122,-94 -128,-60 -150,-20Z',
          colour,
          'opacity=".55" filter="url(#soft6)"',
        ) +
          path('M-118,-96 C-140,-230 140,-230 118,-96 C88,-126 44,-124 0,-124 C-44,-124 -88,-126 -118,-96Z', colour) +
          times(120, () =>
            oval(
              between(random, -112, 112),
              between(random, -200, -128),
              2.6,
              2,
              mix(colour, '#b07a55', 0.42),
              'opacity=".5"',
            ),
          ),
        'clip-path="url(#scalp)"',
      ),
  }),
  crop: (random, { colour }) => ({
    behind: '',
    front: cloudCap(random, colour),
  }),
  afro: (random, { colour }) => ({
    behind: cloud(random, { x: 0, y: -92, rx: 214, ry: 186, colour, curls: 420 }),
    front:
      path(cap(-116, -40, 4), colour) +
      times(60, () => {
        const [x, y] = [between(random, -112, 112), between(random, -196, -128)];
        return line(`M${x - 6},${y} a6,6 0 1 1 6,6`, mix(colour, '#c98a5e', 0.3), 2.6, 'opacity=".5"');
      }),
  }),
  curls: (random, { colour }) => ({
    behind:
      cloud(random, { x: 0, y: -70, rx: 178, ry: 162, colour, curls: 220 }) +
      cloud(random, { x: -138, y: 96, rx: 66, ry: 126, colour, curls: 110 }) +
      cloud(random, { x: 138, y: 96, rx: 66, ry: 126, colour: mix(colour, '#000000', 0.2), curls: 110 }),
    front:
      path(cap(-104, 0, 6), colour) +
      times(70, () => {
        const x = between(random, -128, 128);
        // Curls sink with distance from the middle to follow the skull: y runs from -196 to -134
        // at x 0, and from -134 to -72 at x 100.
        const y = -196 + Math.abs(x) * 0.62 + between(random, 0, 62);
        return line(`M${x - 9},${y} a9,9 0 1 1 9,9`, mix(colour, '#d4966a', 0.36), 3, 'opacity=".6"');
      }),
  }),
  bun: (random, { colour, accent }) => ({
    behind: cloud(random, { x: 6, y: -258, rx: 82, ry: 70, colour, curls: 90 }),
    front:
      path(cap(-130, -48, 2), colour) +
      times(22, (index) => {
        const x = -110 + index * 10.5;
        return line(
          `M${x * 1.06},${-122 + Math.abs(x) * 0.42} Q${x * 0.72},-180 ${x * 0.2 + 4},-214`,
          index % 2 ? mix(colour, '#c98a5e', 0.26) : mix(colour, '#000000', 0.4),
          2.6,
          'opacity=".6"',
        );
      }) +
      (accent ? line('M-56,-212 Q4,-236 62,-210', accent, 15) : ''),
  }),
  cornrows: (_random, { colour, accent }) => ({
    behind: oval(0, -196, 66, 42, colour),
    front:
      path(cap(-130, -52, 0), mix(colour, '#6b4430', 0.35)) +
      times(11, (index) => {
        // Rows end about 23 units apart at the hairline, where 16-unit strands leave scalp
        // showing, and converge to under 7 apart at the crown, where they overlap.
        const x = -110 + index * 22;
        return strand(
          `M${x * 1.06},${-118 + Math.abs(x) * 0.46} C${x * 0.92},-168 ${x * 0.62},-196 ${x * 0.3},-214`,
          colour,
          14,
        );
      }) +
      (accent ? oval(-62, -164, 6, 6, accent) + oval(58, -166, 6, 6, accent) : ''),
  }),
  braids: (random, hair) => braids(random, hair, 10, 430),
  locs: (random, hair) => braids(random, hair, 16, 300),
  twists: (random, { colour }) => ({
    behind: '',
    front:
      path(cap(-120, -58, 4), colour) +
      times(90, (index) => {
        // Ninety twists make five rows of 18. Later rows lie lower and are painted over the roots
        // of the row above, so the index order matters.
        const row = Math.floor(index / 18);
        // Angles from 1.08 to 1.92 times pi cover the upper half of the head, since a negative
        // sine points up here. Dividing by 17 puts the last of the 18 columns exactly at the end.
        const angle = Math.PI * (1.08 + ((index % 18) / 17) * 0.84 + between(random, -0.012, 0.012));
        const [x, y] = [Math.cos(angle) * (128 - row * 3), -78 + Math.sin(angle) * (126 - row * 19)];
        const [dx, dy] = [Math.cos(angle) * 18 + between(random, -5, 5), Math.sin(angle) * 22];
        const d = `M${x},${y} q${dx * 0.2 + 5},${dy * 0.6} ${dx},${dy}`;
        return (
          line(d, mix(colour, '#000000', 0.5), 15) +
          line(d, colour, 12) +
          line(d, mix(colour, '#d69a6b', 0.34), 3.4, 'opacity=".55"')
        );
      }),
  }),
  bob: (_random, { colour }) => ({
    behind: path(
      'M-150,-70 C-176,60 -172,150 -150,204 C-80,232 80,232 150,204 C172,150 176,60 150,-70 C130,-240 -130,-240 -150,-70Z',
      mix(colour, '#000000', 0.25),
    ),
    front:
      path(
        'M14,-214 C-116,-222 -166,-118 -158,30 C-160,110 -160,160 -146,206 C-124,212 -112,206 -106,196 C-128,90 -120,-20 -92,-74 C-50,-92 0,-120 30,-168 C52,-112 108,-74 116,-10 C124,70 126,130 106,196 C112,206 124,212 146,206 C160,160 164,110 158,20 C160,-128 116,-214 14,-214Z',
        colour,
      ) +
      line(
        'M-138,-20 C-148,60 -146,130 -134,186',
        mix(colour, '#e0a878', 0.42),
        7,
        'opacity=".5" filter="url(#soft2)"',
      ) +
      line(
        'M-40,-186 C-92,-164 -122,-112 -128,-50',
        mix(colour, '#e0a878', 0.5),
        12,
        'opacity=".5" filter="url(#soft4)"',
      ) +
      line('M60,-178 C108,-148 134,-88 138,-20', mix(colour, '#e0a878', 0.3), 8, 'opacity=".35" filter="url(#soft4)"'),
  }),
  // The default cloth colour applies when accent is undefined, which is what the looks helper
  // passes if none is given. The hair colour shows only as a band, about 17 units high in the
  // middle, below the cloth's edge.
  wrap: (_random, { colour, accent = '#c8453b' }) => ({
    behind: path('M-60,-190 C-170,-330 -20,-372 26,-300 C90,-366 206,-300 96,-186Z', mix(accent, '#1a1026', 0.25)),
    front:
      path(cap(-112, -30, 0), colour) +
      path(
        'M-142,-58 C-158,-190 -92,-264 4,-264 C100,-264 160,-190 142,-58 C112,-116 62,-134 0,-134 C-62,-134 -112,-116 -142,-58Z',
        accent,
      ) +
      path(
        'M20,-262 C104,-262 160,-190 142,-58 C122,-98 92,-118 62,-127 C92,-170 76,-232 20,-262Z',
        mix(accent, '#1a1026', 0.35),
        'opacity=".6"',
      ) +
      line('M-136,-84 C-110,-150 -50,-176 60,-184', mix(accent, '#fff0d0', 0.45), 7, 'opacity=".75"') +
      line('M-138,-122 C-110,-190 -40,-214 50,-212', mix(accent, '#1a1026', 0.4), 6, 'opacity=".6"') +
      line('M-100,-190 C-60,-236 0,-246 44,-240', mix(accent, '#fff0d0', 0.35), 6, 'opacity=".6"') +
      path(
        'M-20,-262 C-66,-346 30,-356 28,-286 C70,-350 150,-300 74,-246 C40,-226 0,-232 -20,-262Z',
        mix(accent, '#fff0d0', 0.16),
      ) +
      line('M28,-286 C24,-268 20,-256 14,-244', mix(accent, '#1a1026', 0.5), 5),
  }),
};

function cloudCap(random: Random, colour: string): string {
  return (
    path(cap(-122, -62, 10), colour) +
    times(30, (index) => {
      // The 30 dots are about 13 units apart with a radius of 13, so they overlap into a bumpy
      // outline without holes.
      const angle = Math.PI * (1.04 + (index / 29) * 0.92);
      return oval(Math.cos(angle) * 132, -84 + Math.sin(angle) * 134, 13, 13, colour);
    }) +
    times(150, () => {
      const x = between(random, -124, 124);
      const y = -214 + Math.abs(x) * 0.42 + between(random, 0, 74);
      return line(`M${x - 5},${y} a5,5 0 1 1 5,5`, mix(colour, '#c98a5e', x < 20 ? 0.34 : 0.1), 2.4, 'opacity=".55"');
    })
  );
}

export const drawHair = (random: Random, hair: Hair, face: Face): Drawn => drawers[hair.kind](random, hair, face);
