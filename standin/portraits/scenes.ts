/*
 * Paints backdrops as strings of SVG shapes on an 800 by 1000 canvas, each with the two colours
 * its surroundings throw on the person. A scene is looked up by name and called with a random
 * source, which scatters things such as lights, leaves and grass. Shapes are joined from back to
 * front, so a later one covers an earlier one and the order of the terms is the depth of the
 * picture. The soft filters are referred to by id and must exist in the SVG that the picture is
 * placed in.
 */
import { between, box, fade, group, line, mix, oval, path, type Random, times } from './brush';

export type SceneName =
  | 'jacaranda'
  | 'balcony'
  | 'nyanga'
  | 'falls'
  | 'cafe'
  | 'matobo'
  | 'sunset'
  | 'garden'
  | 'market'
  | 'lake'
  | 'home'
  | 'mural';

interface Scene {
  /**
   * Bare shapes with no svg element around them, so they have to be placed inside one.
   */
  picture: string;
  /** What the surroundings throw on the person: the light side and the dark side. */
  light: string;
  shade: string;
}

/**
 * Scatters blurred discs over the full width, with their centres between the two heights in area.
 * The filter sits on the group, so overlapping discs blur together.
 */
const bokeh = (random: Random, count: number, colours: readonly string[], area: readonly [number, number]): string =>
  group(
    times(count, () => {
      // Drawn once and used for both radii, which keeps the disc round.
      const size = between(random, 12, 44);
      // With four colours a draw of 0.6 gives floor(2.4) = 2, the third one. White steps in when
      // the index finds nothing, as with an empty list.
      const colour = colours[Math.floor(random() * colours.length)] ?? '#ffffff';
      const opacity = between(random, 0.14, 0.4).toFixed(2);
      return oval(between(random, 0, 800), between(random, ...area), size, size, colour, `opacity="${opacity}"`);
    }),
    'filter="url(#soft4)"',
  );

/**
 * The area is read as left, right, top, bottom, not as a corner with a width and height. Callers
 * let it run past the canvas, for example from -60, so that foliage is cut off by the edge instead
 * of stopping short of it.
 */
const leaves = (
  random: Random,
  count: number,
  colours: readonly string[],
  area: readonly [number, number, number, number],
  size = 60,
): string =>
  times(count, () => {
    const colour = colours[Math.floor(random() * colours.length)] ?? '#ffffff';
    // The two radii are drawn separately, so the leaves vary in shape. At the default size of 60
    // they are 30 to 60 across and 21 to 45 down.
    return oval(
      between(random, area[0], area[1]),
      between(random, area[2], area[3]),
      between(random, size * 0.5, size),
      between(random, size * 0.35, size * 0.75),
      colour,
      'opacity=".75"',
    );
  });

/**
 * The gradient is defined under the fixed id "sky" and used at once by the box, so a picture
 * should call this no more than once. The middle colour sits at 0.55, a little past halfway.
 */
const sky = (top: string, middle: string, low: string): string =>
  `<defs>${fade('sky', [
    [0, top],
    [0.55, middle],
    [1, low],
  ])}</defs>${box(0, 0, 800, 1000, 'url(#sky)')}`;

/**
 * Filters the content as one group, so neighbouring shapes melt into each other. Filtering them
 * one by one would soften each outline separately.
 */
const blur = (content: string, amount: 'soft6' | 'soft14' | 'soft24' = 'soft14'): string =>
  group(content, `filter="url(#${amount})"`);

/**
 * Draws a ridge that is filled down to the bottom of the canvas. It hides whatever lies below it,
 * so distant ridges have to be drawn before near ones. The phase shifts the wave so that stacked
 * ridges don't run parallel.
 */
const hills = (y: number, height: number, colour: string, phase: number): string => {
  // Eleven points, 80 apart, span x from 0 to 800. The sine is squeezed into 0 to 1, so heights
  // stay between y - height and y. For y 520, height 170 and phase 0.4 the first point is 520 -
  // 170 * 0.695, rounded to 402.
  const points = Array.from(
    { length: 11 },
    (_, index) => `${index * 80},${Math.round(y - height * (0.5 + 0.5 * Math.sin(index * 1.1 + phase)))}`,
  );
  return path(`M0,1000 L${points.join(' L')} L800,1000Z`, colour);
};

/**
 * The Record type demands an entry for each SceneName, so a new name won't compile until it is
 * painted here. The random source is used up from left to right: adding a shape that draws from
 * it, or changing a count, alters what follows it even when the same random sequence is replayed.
 */
export const SCENES: Record<SceneName, (random: Random) => Scene> = {
  // The trunks come before the blossom, which then covers their tops. The last batch of petals
  // lies low, from 820 to 1000, as fallen ones on the ground.
  jacaranda: (random) => ({
    picture:
      sky('#cfe0f2', '#f0e3ee', '#d9c3d8') +
      blur(
        path('M300,1000 L372,520 L428,520 L560,1000Z', '#c9b3c4') +
          path('M110,1000 C140,760 120,600 90,420 L140,420 C170,620 190,780 196,1000Z', '#6b4e55') +
          path('M640,1000 C650,780 670,620 716,440 L756,450 C720,640 720,800 732,1000Z', '#5f444c') +
          leaves(random, 130, ['#8f6cc7', '#a685d8', '#7b58b4', '#c2a5ea'], [-60, 320, -40, 480], 74) +
          leaves(random, 130, ['#8f6cc7', '#a685d8', '#7b58b4', '#b796e2'], [470, 860, -40, 500], 74) +
          leaves(random, 60, ['#b79be0', '#9d7dcf'], [240, 560, -60, 150], 60) +
          leaves(random, 70, ['#a98ad2', '#cdb6ea'], [0, 800, 820, 1000], 40),
      ) +
      bokeh(random, 16, ['#fff6ff', '#e8d3ff'], [40, 620]),
    light: '#ffe9d6',
    shade: '#5b3a7a',
  }),
  // The towers use a remainder instead of the random source, so the skyline stays the same while
  // its lit windows vary. Tower 3 has its top at 600 - (141 % 130) = 589. The railing comes last
  // and gets its own blur, in front of the lights.
  balcony: (random) => ({
    picture:
      sky('#38306b', '#c25f6e', '#f6a962') +
      blur(
        oval(600, 560, 90, 90, '#ffd9a0', 'opacity=".9"') +
          times(12, (index) =>
            box(index * 72 - 10, 600 - ((index * 47) % 130), 60, 500, mix('#3b2a4f', '#6a3f5c', (index % 4) / 4)),
          ) +
          times(60, () => box(between(random, 0, 800), between(random, 560, 860), 8, 11, '#ffd48a', 'opacity=".85"')),
        'soft6',
      ) +
      bokeh(random, 30, ['#ffcf8a', '#ff9c6e', '#ffe6b8'], [560, 900]) +
      blur(
        box(0, 850, 800, 22, '#1f1730') + times(12, (index) => box(index * 72 + 20, 860, 10, 200, '#1f1730')),
        'soft6',
      ),
    light: '#ffb27a',
    shade: '#2f2358',
  }),
  // The pale band of mist is drawn after the two far ridges and before the two near ones, so it
  // veils only the distance. Each tree is a triangle 68 wide and 190 high, standing on 860.
  nyanga: (random) => ({
    picture:
      sky('#a9cbe0', '#e9e4d2', '#cfdcc0') +
      blur(
        oval(180, 240, 120, 120, '#fff4d6', 'opacity=".8"') +
          hills(520, 170, '#8fb0bd', 0.4) +
          hills(620, 150, '#6f9a97', 2) +
          box(0, 560, 800, 90, '#eef1e8', 'opacity=".6"') +
          hills(740, 130, '#4f7f66', 3.4) +
          hills(900, 120, '#37624a', 5),
        'soft6',
      ) +
      blur(
        times(7, (index) => path(`M${index * 130 - 40},860 l34,-190 l34,190Z`, '#2e5240')),
        'soft6',
      ) +
      bokeh(random, 8, ['#ffffff'], [100, 500]),
    light: '#fff0cf',
    shade: '#2d4b52',
  }),
  // Strips of water 26 wide start every 36 units, which leaves gaps of 10 where the rock shows.
  // The rainbow's arcs are shifted by 13 each, the same as their stroke width, so the bands touch
  // without overlapping; change both together.
  falls: (random) => ({
    picture:
      sky('#8ec6e6', '#d9f0f3', '#a8d4cf') +
      blur(
        path('M0,420 C160,380 300,400 420,390 C560,380 700,410 800,380 L800,1000 L0,1000Z', '#5d8a63') +
          times(24, (index) => box(index * 36 - 10, 400 + ((index * 13) % 24), 26, 460, '#f4fbfc', 'opacity=".72"')) +
          oval(400, 900, 520, 150, '#f4fbfb', 'opacity=".85"') +
          leaves(random, 50, ['#3f7a4c', '#2f6340', '#5e9a5d'], [-40, 170, 700, 1020], 80) +
          leaves(random, 50, ['#3f7a4c', '#2f6340', '#5e9a5d'], [640, 840, 680, 1020], 80),
      ) +
      ['#ff8a7a', '#ffd27a', '#9fe0a0', '#8fc2ff']
        .map((colour, index) =>
          line(
            `M-20,${760 + index * 13} A470,470 0 0 1 820,${640 + index * 13}`,
            colour,
            13,
            'opacity=".26" filter="url(#soft6)"',
          ),
        )
        .join(''),
    light: '#f3fbff',
    shade: '#2b5a66',
  }),
  // The plain box at the back has no blur. It shows between the wall, which ends at 620, and the
  // table, which starts at 700, and it backs the softened edges of both.
  cafe: (random) => ({
    picture:
      box(0, 0, 800, 1000, '#8a5f46') +
      blur(
        box(0, 0, 800, 620, '#b98a63') +
          box(60, 110, 250, 440, '#e9f0e4') +
          box(178, 110, 14, 440, '#6d4a36') +
          box(60, 318, 250, 14, '#6d4a36') +
          leaves(random, 30, ['#9fc79a', '#c6dfb0'], [70, 300, 140, 540], 40) +
          box(520, 90, 200, 560, '#2f6f8f') +
          box(548, 130, 144, 210, '#3d86a8') +
          box(0, 700, 800, 300, '#5c3c2d') +
          oval(430, 100, 56, 40, '#ffd98f') +
          box(426, 0, 8, 70, '#3a261d') +
          leaves(random, 34, ['#4f8a55', '#3c6f47', '#74a868'], [700, 840, 420, 760], 56),
      ) +
      bokeh(random, 18, ['#ffe2a8', '#ffc57a'], [40, 520]),
    light: '#ffdcae',
    shade: '#4a2c28',
  }),
  // Each pile of boulders is drawn from the bottom up, and the ground then covers its foot. Blades
  // of grass use relative moves: they start at a random spot, rise 90 and lean up to 14 to either
  // side.
  matobo: (random) => ({
    picture:
      sky('#7fb4d6', '#f3d9ae', '#e8bd83') +
      blur(
        oval(150, 640, 210, 130, '#a8795a') +
          oval(120, 500, 130, 96, '#bb8a66') +
          oval(170, 404, 78, 56, '#cb9a72') +
          oval(680, 680, 230, 150, '#96694f') +
          oval(700, 530, 120, 88, '#b08062') +
          path('M0,780 C200,740 600,760 800,730 L800,1000 L0,1000Z', '#c99f55') +
          times(90, () =>
            line(
              `M${between(random, 0, 800)},${between(random, 820, 1000)} l${between(random, -14, 14)},-90`,
              '#e3c377',
              5,
              'opacity=".7"',
            ),
          ),
        'soft6',
      ),
    light: '#ffe0ac',
    shade: '#5a3a3a',
  }),
  // The sun reaches down to 600 + 110 = 710, while the ground drawn over it begins at about 697
  // there, so the horizon cuts off its lowest edge.
  sunset: (random) => ({
    picture:
      sky('#5a3f86', '#ee7b5d', '#ffc76b') +
      blur(
        oval(230, 600, 110, 110, '#fff0b8') +
          path('M0,700 L800,690 L800,1000 L0,1000Z', '#4b2a3d') +
          path('M640,720 C650,600 640,540 620,470 L644,470 C664,540 672,600 670,720Z', '#33203a') +
          oval(630, 440, 190, 44, '#33203a') +
          oval(690, 400, 130, 34, '#3d2542') +
          times(40, () =>
            line(
              `M${between(random, 0, 800)},${between(random, 780, 1000)} l${between(random, -12, 12)},-70`,
              '#8a4a4a',
              5,
              'opacity=".6"',
            ),
          ),
        'soft6',
      ) +
      bokeh(random, 10, ['#ffdf9a'], [420, 760]),
    light: '#ffb066',
    shade: '#3b1f57',
  }),
  // The green box fills the gaps that randomly placed leaves may leave. Blossoms follow the leaves
  // so that they lie on top.
  garden: (random) => ({
    picture:
      box(0, 0, 800, 1000, '#4f8060') +
      blur(
        leaves(random, 160, ['#3f7551', '#66a06b', '#8fbf78', '#2f5f44', '#b7d58c'], [-40, 840, -40, 1040], 96) +
          leaves(random, 30, ['#f2a0a8', '#f7c9b8', '#ef7f86'], [0, 800, 140, 960], 34),
      ) +
      bokeh(random, 26, ['#fbffdc', '#e2f5b4'], [0, 560]),
    light: '#fbf6cf',
    shade: '#1f4a3a',
  }),
  // Ten awning stripes, 84 wide and 84 apart, run without gaps from -20 to 820. Even ones are red
  // and odd ones cream.
  market: (random) => ({
    picture:
      sky('#f7d9a0', '#f2b98a', '#b06a4f') +
      blur(
        times(10, (index) =>
          path(`M${index * 84 - 20},120 l84,0 l0,150 q-42,44 -84,0Z`, index % 2 ? '#f6ead8' : '#d2503f'),
        ) +
          box(0, 300, 800, 330, '#7d4b3a') +
          times(70, () => {
            // The factor 5 is the length of the list and has to change with it, or added colours
            // would never be picked. A draw of 0.5 gives index 2, the yellow.
            const colour =
              ['#f08a2c', '#d8432f', '#f3c43a', '#7ea646', '#8a3f5c'][Math.floor(random() * 5)] ?? '#f08a2c';
            return oval(between(random, 0, 800), between(random, 600, 820), 34, 32, colour);
          }) +
          box(0, 830, 800, 170, '#5f3a2e'),
      ) +
      bokeh(random, 12, ['#fff1c8'], [260, 600]),
    light: '#ffe2b0',
    shade: '#57283a',
  }),
  // The hills are filled to the bottom, so the water is drawn over them from 560, their base line.
  // The boat comes after the glints to stay clear of them.
  lake: (random) => ({
    picture:
      sky('#86b9d9', '#fbe3c4', '#f2c9a4') +
      blur(
        hills(560, 60, '#7d9bb0', 1) +
          box(0, 560, 800, 440, '#5f9bb5') +
          times(80, () =>
            box(
              between(random, 0, 780),
              between(random, 580, 980),
              between(random, 30, 110),
              5,
              '#ffeccb',
              'opacity=".55"',
            ),
          ) +
          path('M560,600 l130,0 l-22,34 l-90,0Z', '#f5efe4') +
          path('M622,600 l0,-130 l60,120Z', '#ffffff'),
        'soft6',
      ),
    light: '#fff0d4',
    shade: '#2c5070',
  }),
  // A book's top and height change by the same amount in opposite directions, which keeps its foot
  // on the shelf. On the lower shelf, book 2 has 34 % 30 = 4, so it starts at 222, is 108 high and
  // ends at 330, where the board begins.
  home: (random) => ({
    picture:
      box(0, 0, 800, 1000, '#d8bfa4') +
      blur(
        box(0, 0, 800, 1000, '#e3cdb2') +
          box(500, 130, 270, 14, '#8a6247') +
          box(500, 330, 270, 14, '#8a6247') +
          times(15, (index) =>
            box(
              510 + index * 17,
              218 + ((index * 17) % 30),
              14,
              112 - ((index * 17) % 30),
              ['#b4493c', '#35647a', '#e0a63f', '#5b7d52', '#efe4d2'][index % 5] ?? '#b4493c',
            ),
          ) +
          times(9, (index) =>
            box(
              510 + index * 17,
              44 + ((index * 13) % 22),
              14,
              88 - ((index * 13) % 22),
              ['#5b7d52', '#efe4d2', '#35647a', '#b4493c'][index % 4] ?? '#35647a',
            ),
          ) +
          leaves(random, 46, ['#4e8457', '#6ca36a', '#39694a'], [-40, 150, 330, 760], 66) +
          oval(150, 190, 110, 150, '#fff3d8', 'opacity=".8"') +
          box(0, 780, 800, 220, '#a8604c'),
      ),
    light: '#fff0d8',
    shade: '#6a4038',
  }),
  // The random source is drawn from once, for the palette; the shapes themselves are fixed.
  mural: (random) => {
    const palettes = [
      ['#f0b04a', '#d9583f', '#2f6f78', '#f6e6c8'],
      ['#7fc0b2', '#f2d16b', '#e2725b', '#2f4858'],
      ['#e9a6a6', '#9b5d73', '#f3dfc1', '#3f7d6e'],
    ];
    // The defaults repeat the first palette, so a lookup that finds nothing still yields four
    // colours.
    const [ground = '#f0b04a', one = '#d9583f', two = '#2f6f78', three = '#f6e6c8'] =
      palettes[Math.floor(random() * 3)] ?? [];
    // The shade is mixed from the palette's third colour, so it follows the wall that was chosen,
    // while the light stays the same for all three palettes.
    return {
      picture:
        box(0, 0, 800, 1000, ground) +
        blur(
          oval(120, 220, 260, 260, one) +
            path('M520,-40 L840,-40 L840,520 C700,520 560,360 520,-40Z', two) +
            path('M0,640 C220,520 420,760 800,600 L800,1000 L0,1000Z', three) +
            oval(660, 860, 120, 120, one, 'opacity=".8"'),
          'soft6',
        ),
      light: '#fff3dd',
      shade: mix(two, '#2a1030', 0.5),
    };
  },
};
