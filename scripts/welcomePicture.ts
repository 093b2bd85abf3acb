import { between, box, fade, group, line, mix, oval, path, randomFrom, times } from '../standin/portraits/brush';

const WIDTH = 1080;
const HEIGHT = 2250;
const HORIZON = 1120;
const SUN = { x: 452, y: 1010 };
const NIGHT = '#140A14';
const SHADE = '#24122c';

const random = randomFrom('welcome');
const pick = <Item>(items: readonly [Item, ...Item[]]): Item => items[Math.floor(random() * items.length)] ?? items[0];
const near = (value: number, spread: number): number => value + between(random, -spread, spread);
const soft = (size: number): string => `filter="url(#soft${size})"`;

/** 1 at the sun, 0 where its light no longer reaches. */
const sunlight = (x: number, y: number, reach: number): number =>
  Math.max(0, 1 - Math.hypot(x - SUN.x, (y - SUN.y) * 0.9) / reach);

const clouds = (): string =>
  times(26, () => {
    const y = between(random, 560, 1010);
    const colour = mix('#8d4a80', '#ffd2a0', Math.min(1, (y - 520) / 480));
    return oval(
      between(random, -80, 1160),
      y,
      between(random, 120, 420),
      between(random, 3, 13),
      colour,
      'opacity=".4"',
    );
  });

/** Place, width and height of the houses. */
const HOUSES = [
  [196, 44, 60],
  [236, 30, 128],
  [262, 48, 84],
  [306, 26, 176],
  [328, 40, 96],
  [640, 60, 58],
  [694, 30, 138],
  [720, 46, 92],
  [762, 26, 160],
  [784, 54, 74],
  [834, 40, 110],
] as const;

const skyline = (): string =>
  HOUSES.map(([x, width, height]) => box(x, HORIZON - 50 - height, width, height + 60, '#b8687c')).join('');

/** A row of crowns in the haze. */
const farTrees = (y: number, size: number, colours: readonly [string, ...string[]]): string =>
  times(Math.round(5200 / size), () => {
    const x = between(random, -40, WIDTH + 40);
    return oval(
      x,
      near(y - size * 0.5, size * 0.5),
      near(size, size * 0.4),
      near(size * 0.62, size * 0.2),
      pick(colours),
    );
  });

interface Twig {
  x: number;
  y: number;
  /** Where it starts to, in the direction of the wood that carries it. */
  from: number;
  angle: number;
  length: number;
  width: number;
}

/** A bent piece of wood that gets thinner. */
function limb({ x, y, from, angle, length, width }: Twig, tip: { x: number; y: number; width: number }): string {
  const bend = { x: x + Math.cos(from) * length * 0.45, y: y + Math.sin(from) * length * 0.45 };
  const sides = Array.from({ length: 11 }, (_, index) => {
    const t = index / 10;
    const at = (start: number, middle: number, end: number) =>
      (1 - t) ** 2 * start + 2 * t * (1 - t) * middle + t ** 2 * end;
    const heading = from + (angle - from) * t + Math.PI / 2;
    const half = (width + (tip.width - width) * t) / 2;
    const [cx, cy] = [at(x, bend.x, tip.x), at(y, bend.y, tip.y)];
    const [dx, dy] = [Math.cos(heading) * half, Math.sin(heading) * half];
    return [`${cx + dx},${cy + dy}`, `${cx - dx},${cy - dy}`] as const;
  });
  const outline = [...sides.map(([one]) => one), ...sides.map(([, other]) => other).reverse()];
  return path(`M${outline.join('L')}Z`, SHADE) + oval(tip.x, tip.y, tip.width / 2, tip.width / 2, SHADE);
}

/** Wood first, and where it ends, a panicle of blossoms. */
function grow(twig: Twig, depth: number, ends: Twig[]): string {
  const { x, y, angle, length, width } = twig;
  const tip = { x: x + Math.cos(angle) * length, y: y + Math.sin(angle) * length, width: width * 0.62 };
  if (depth < 4) ends.push({ ...twig, ...tip });
  if (depth === 0) return limb(twig, tip);
  const forks = depth > 3 ? 2 : 3;
  return (
    limb(twig, tip) +
    times(forks, (index) =>
      grow(
        {
          ...tip,
          from: angle,
          angle: near(angle + (index - (forks - 1) / 2) * 0.66, 0.18),
          length: length * between(random, 0.66, 0.88),
        },
        depth - 1,
        ends,
      ),
    )
  );
}

interface Blossoms {
  size: number;
  petals: number;
  /** Added to the light that reaches them. */
  glow: number;
}

function panicle({ x, y }: { x: number; y: number }, { size, petals, glow }: Blossoms): string {
  const light = sunlight(x, y, 1000) * 1.15 + glow + between(random, -0.13, 0.13);
  return times(petals, () => {
    const [far, angle] = [Math.sqrt(random()) * size, random() * Math.PI * 2];
    const [cx, cy] = [x + Math.cos(angle) * far, y + Math.sin(angle) * far * 0.75];
    const own = Math.min(1, Math.max(0, light + ((cy - y) / size) * 0.2 + between(random, -0.08, 0.08)));
    const colour = own < 0.5 ? mix('#2e1b4e', '#84539f', own * 2) : mix('#84539f', '#f3b3c4', own * 2 - 1);
    const turn = `transform="rotate(${near(0, 60).toFixed()} ${cx.toFixed()} ${cy.toFixed()})"`;
    return oval(cx, cy, near(size * 0.13, size * 0.05), near(size * 0.09, size * 0.03), colour, turn);
  });
}

const TRUNK =
  'M862,1560 C900,1480 918,1330 914,1180 C910,1070 892,970 862,900 C850,862 890,850 906,876 C930,910 946,940 956,968 C964,925 976,890 992,860 C1008,830 1050,846 1040,876 C1012,950 1000,1040 1004,1140 C1008,1310 1040,1450 1100,1560Z';

function jacaranda(): string {
  const ends: Twig[] = [];
  const wood =
    path(TRUNK, SHADE) +
    grow({ x: 888, y: 905, from: -1.95, angle: -2.12, length: 320, width: 58 }, 5, ends) +
    grow({ x: 836, y: 794, from: -2.1, angle: -2.62, length: 270, width: 32 }, 4, ends) +
    grow({ x: 1016, y: 880, from: -1.1, angle: -1.5, length: 300, width: 50 }, 4, ends);
  const cover = (blossoms: Blossoms, share: number) =>
    ends
      .filter(() => random() < share)
      .map((end) => panicle({ x: near(end.x, 24), y: near(end.y, 24) }, blossoms))
      .join('');
  return (
    group(cover({ size: 96, petals: 12, glow: -0.22 }, 1), `${soft(8)} opacity=".9"`) +
    group(wood, 'filter="url(#bark)"') +
    group(cover({ size: 60, petals: 22, glow: -0.06 }, 1), soft(2)) +
    group(cover({ size: 50, petals: 15, glow: 0.1 }, 0.7), soft(1))
  );
}

/** The avenue goes on in the haze. */
function farJacaranda(x: number, y: number, size: number): string {
  const crown = times(46, () => {
    const [far, angle] = [Math.sqrt(random()) * size, random() * Math.PI * 2];
    return panicle(
      { x: x + Math.cos(angle) * far * 1.25, y: y - size * 1.35 + Math.sin(angle) * far * 0.6 },
      { size: size * 0.26, petals: 14, glow: -0.25 },
    );
  });
  const trunk = `M${x - size * 0.07},${y} Q${x},${y - size * 0.5} ${x - size * 0.3},${y - size * 1.3} L${x},${y - size * 0.75} L${x + size * 0.34},${y - size * 1.3} Q${x + size * 0.06},${y - size * 0.5} ${x + size * 0.1},${y}Z`;
  return path(trunk, '#6b3a62') + crown;
}

const MAN_BODY =
  'M-27,84 C-28,100 -28,108 -38,115 C-52,123 -72,128 -86,136 C-100,144 -105,162 -107,186 C-108,230 -92,300 -84,392 L82,392 C86,350 92,300 96,270 C106,250 113,220 109,186 C106,162 100,144 86,136 C72,128 52,123 38,115 C28,108 28,100 27,84Z';
const MAN_ARM =
  'M84,140 C104,146 110,170 113,200 C118,250 124,300 112,344 C104,362 84,360 80,344 C88,290 84,230 78,190Z';
const MAN_HEAD =
  'M-26,99 C-34,88 -38,72 -39,54 C-40,22 -24,2 0,2 C24,2 40,22 39,54 C38,72 34,88 26,99 C12,105 -12,105 -26,99Z';
const WOMAN_BODY =
  'M-19,84 C-19,102 -21,111 -30,117 C-42,125 -60,129 -72,138 C-84,147 -88,165 -89,190 C-91,240 -74,280 -70,300 L-80,372 L80,372 L70,300 C78,270 91,230 89,190 C88,165 84,147 72,138 C60,129 42,125 30,117 C21,111 19,102 19,84Z';

const SHIRT = '#42284e';
const SKIN = '#3d1f2a';

const man = (): string =>
  path(MAN_BODY, SHIRT) +
  path(MAN_ARM, mix(SHIRT, '#6a4068', 0.3)) +
  group(
    line('M80,186 C86,230 90,280 82,340', '#1d0e24', 5) +
      line('M-6,160 C-12,200 -4,260 -10,330', '#341d3e', 14) +
      line('M-62,170 C-40,196 -30,230 -34,280', '#2f1a38', 10) +
      line('M52,160 C40,190 38,220 44,260', '#2f1a38', 10) +
      line('M-64,142 C-40,134 -30,130 -20,128', '#8a5878', 8) +
      line('M64,142 C44,134 34,130 26,128', '#7a4c70', 8),
    `${soft(4)} opacity=".8"`,
  ) +
  group(
    path('M-25,76 L-30,116 C-10,124 10,124 30,116 L25,76Z', SKIN) +
      oval(-40, 62, 6, 11, SKIN) +
      oval(40, 62, 6, 11, SKIN) +
      path(MAN_HEAD, '#1c0e1b') +
      path('M-25,90 C-12,97 12,97 25,90 L26,99 C12,106 -12,106 -26,99Z', SKIN, `${soft(2)}`),
    'transform="rotate(-10 0 114)"',
  ) +
  path('M-39,118 C-20,132 20,132 39,118 L33,104 C18,115 -18,115 -33,104Z', '#5b3a62');

const woman = (): string =>
  path(WOMAN_BODY, SKIN) +
  path(
    'M-88,186 C-66,196 -52,176 -48,128 L-36,121 C-34,190 34,190 36,121 L48,128 C52,176 66,196 88,186 L92,372 L-92,372Z',
    '#70304a',
  ) +
  group(
    line('M0,196 C-4,240 2,270 0,300', '#451b33', 12) +
      line('M-60,210 C-54,250 -50,280 -54,320', '#4c1e38', 10) +
      line('M-66,144 C-50,134 -40,130 -30,124', '#a0605a', 7),
    `${soft(4)} opacity=".8"`,
  ) +
  group(
    path('M-18,70 L-21,118 C-8,124 8,124 21,118 L18,70Z', SKIN) +
      oval(-25, 101, 3.5, 3.5, '#e8b54a') +
      group(oval(0, 46, 53, 50, '#1a0c19'), 'filter="url(#curls)"'),
    'transform="rotate(21 0 114)"',
  );

/** Around her, with the hand on her shoulder. */
const arm = (): string =>
  path('M-66,150 C-100,168 -150,178 -212,172 C-226,171 -226,206 -210,208 C-150,214 -96,206 -58,192Z', 'url(#sleeve)') +
  line('M-70,194 C-110,206 -160,212 -206,207', '#1d0e24', 8, `${soft(4)} opacity=".8"`) +
  path('M-210,174 C-232,170 -246,176 -254,190 L-212,206Z', SKIN) +
  [
    [-255, 210],
    [-246, 218],
    [-235, 221],
    [-224, 217],
  ]
    .map(([x = 0, y = 0], index) => line(`M${-246 + index * 9},188 Q${x - 3},196 ${x},${y}`, SKIN, 10))
    .join('');

const slat = (y: number): string =>
  box(-352, y, 566, 28, 'url(#plank)', 'rx="5"') +
  box(-350, y + 1, 562, 3, 'url(#edge)', 'rx="1.5"') +
  box(-350, y + 20, 562, 8, '#1a0c20', 'rx="4" opacity=".6"');

/** One cast iron end, seen from behind. */
const benchEnd = (x: number): string =>
  line(`M${x},206 L${x},396 M${x},396 C${x},470 ${x - 2},520 ${x - 4},584`, '#190b1d', 15) +
  line(`M${x - 14},586 L${x + 10},586`, '#190b1d', 12);

const bench = (): string =>
  benchEnd(-322) +
  benchEnd(186) +
  slat(212) +
  slat(254) +
  slat(296) +
  slat(338) +
  box(-358, 386, 578, 22, '#1f0f26', 'rx="6"');

const couple = (): string =>
  group(
    group(
      group(woman(), 'transform="translate(-152 24) rotate(5 0 400)"') + man() + arm(),
      'filter="url(#backlight)"',
    ) + bench(),
    'transform="translate(610 770) scale(1.2)"',
  );

/** They lie thick under the crown and along the path that comes from the park. */
const fallenPetals = (): string =>
  times(3600, () => {
    const depth = random() ** 1.6;
    const y = HORIZON + 40 + depth * 700;
    const path = 380 + Math.sin(depth * 3.4) * 210 * (1 - depth * 0.4);
    const x = random() < 0.5 ? path + (random() + random() - 1) * (40 + depth * 420) : between(random, -20, WIDTH + 20);
    const size = 1.4 + depth * 8;
    const colour = mix('#54306e', '#f4aeb8', Math.min(1, sunlight(x, y, 640) * 1.6));
    return oval(x, y, size, size * 0.4, colour, `opacity="${between(random, 0.4, 0.9).toFixed(2)}"`);
  });

const petal = (x: number, y: number, size: number, colour: string, opacity: number): string =>
  path(
    `M${-size},0 C${-size * 0.5},${-size * 0.8} ${size * 0.7},${-size * 0.6} ${size},${size * 0.1} C${size * 0.5},${size * 0.6} ${-size * 0.5},${size * 0.5} ${-size},0Z`,
    colour,
    `transform="translate(${x} ${y}) rotate(${near(0, 90)})" opacity="${opacity}"`,
  );

const fallingPetals = (): string =>
  times(64, () => {
    const [x, y] = [between(random, 90, 1060), between(random, 560, 1400)];
    // None on the two people.
    if (x > 300 && x < 800 && y > 740 && y < 1260) return '';
    return petal(x, y, between(random, 5, 11), mix('#a274c4', '#ffd6d0', sunlight(x, y, 800)), 0.9);
  });

/** So near that they are out of focus. */
const nearPetals = (): string =>
  group(
    petal(76, 930, 26, '#e2aede', 0.75) +
      petal(1000, 470, 22, '#cf98d6', 0.7) +
      petal(902, 1190, 30, '#b985c6', 0.6) +
      petal(262, 1310, 24, '#a878b8', 0.5),
    soft(4),
  );

/** High grass before the bench; its tips still have light. */
const grass = (): string =>
  times(1500, (index) => {
    const row = index / 1500;
    const x = between(random, -40, WIDTH + 40);
    const foot = 1420 + row * 260;
    const height = between(random, 70, 190) * (random() < 0.06 ? 1.35 : 1) * (0.85 + 0.25 * Math.sin(x / 130));
    const lean = near(10, 46);
    const width = between(random, 3, 7);
    const tip = `${x + lean},${foot - height}`;
    const bend = foot - height * 0.55;
    const colour = mix(mix('#4f2850', '#8a4666', sunlight(x, 1200, 600) * 1.2), NIGHT, Math.min(1, 0.12 + row * 1.1));
    const isCaught = row < 0.4 && random() < 0.1;
    const petal = isCaught ? oval(x + lean * 0.7, foot - height * 0.8, 7, 4, mix(colour, '#d79ad0', 0.6)) : '';
    return (
      path(
        `M${x - width},${foot} Q${x - width / 2},${bend} ${tip} Q${x + width},${bend} ${x + width},${foot}Z`,
        colour,
      ) + petal
    );
  });

/** Two people on a park bench, at dusk under jacarandas. Below them it is dark, for the words. */
export const drawWelcome = (): string => `
  <svg xmlns="http://www.w3.org/2000/svg" width="960" height="2000" viewBox="0 0 ${WIDTH} ${HEIGHT}">
    <defs color-interpolation-filters="sRGB">
      ${[1, 2, 4, 8, 16, 40]
        .map(
          (size) =>
            `<filter id="soft${size}" x="-60%" y="-60%" width="220%" height="220%"><feGaussianBlur stdDeviation="${size}"/></filter>`,
        )
        .join('')}
      <filter id="backlight" x="-5%" y="-5%" width="110%" height="110%">
        <feGaussianBlur in="SourceAlpha" stdDeviation="2.4" result="blurred"/>
        <feOffset in="blurred" dx="1.5" dy="4" result="inside"/>
        <feFlood flood-color="#ffae84" flood-opacity=".9"/>
        <feComposite in2="inside" operator="out"/>
        <feComposite in2="SourceAlpha" operator="in" result="edge"/>
        <feBlend in="edge" in2="SourceGraphic" mode="screen"/>
      </filter>
      <filter id="bark" x="-5%" y="-5%" width="110%" height="110%">
        <feTurbulence type="fractalNoise" baseFrequency=".02 .008" numOctaves="3" seed="4"/>
        <feDisplacementMap in="SourceGraphic" scale="16" xChannelSelector="R" yChannelSelector="G" result="wood"/>
        <feGaussianBlur in="wood" stdDeviation="4"/>
        <feOffset dx="6" dy="-3" result="inside"/>
        <feFlood flood-color="#c0647c" flood-opacity=".55"/>
        <feComposite in2="inside" operator="out"/>
        <feComposite in2="wood" operator="in" result="edge"/>
        <feBlend in="edge" in2="wood" mode="screen"/>
      </filter>
      <filter id="curls" x="-20%" y="-20%" width="140%" height="140%">
        <feTurbulence type="fractalNoise" baseFrequency=".12" numOctaves="2" seed="7"/>
        <feDisplacementMap in="SourceGraphic" scale="13" xChannelSelector="R" yChannelSelector="G"/>
      </filter>
      <filter id="grain" x="0" y="0" width="100%" height="100%">
        <feTurbulence type="fractalNoise" baseFrequency=".8" numOctaves="2" seed="2"/>
        <feColorMatrix values="0 0 0 0 .5  0 0 0 0 .5  0 0 0 0 .5  1.6 0 0 0 -.6"/>
      </filter>
      <radialGradient id="sun">
        <stop stop-color="#fff0c8"/>
        <stop offset=".16" stop-color="#ffe0a4" stop-opacity=".9"/>
        <stop offset=".5" stop-color="#ffb27c" stop-opacity=".4"/>
        <stop offset="1" stop-color="#ff9a7a" stop-opacity="0"/>
      </radialGradient>
      ${fade('sky', [
        [0, '#2a1840'],
        [0.2, '#5f3268'],
        [0.33, '#a4547c'],
        [0.42, '#dd7f74'],
        [0.5, '#fbbd85'],
      ])}
      ${fade(
        'sleeve',
        [
          [0, mix(SHIRT, '#8a5070', 0.4)],
          [0.95, SHIRT],
        ],
        '',
      )}
      ${fade(
        'plank',
        [
          [0, '#2b1531'],
          [0.35, '#46213f'],
          [1, '#25122c'],
        ],
        '',
      )}
      ${fade(
        'edge',
        [
          [0, '#b8677c', 0.7],
          [0.35, '#ffc09a'],
          [1, '#a85c78', 0.5],
        ],
        '',
      )}
      ${fade('lawn', [
        [0, '#d98272'],
        [0.1, '#9a5370'],
        [0.3, '#4c2750'],
        [0.5, '#24122a'],
        [0.7, NIGHT],
      ])}
      ${fade('night', [
        [0, '#1f0e27', 0],
        [0.16, '#1f0e27', 0.5],
        [0.3, '#1f0e27', 1],
        [1, NIGHT],
      ])}
    </defs>
    <g transform="translate(-54 -246) scale(1.05)">
    ${box(0, 0, WIDTH, HEIGHT, 'url(#sky)')}
    ${group(clouds(), soft(8))}
    ${oval(SUN.x, SUN.y, 720, 620, 'url(#sun)')}
    ${group(path(`M0,${HORIZON} V1030 C140,990 260,1030 400,1040 C560,1050 700,960 860,990 C960,1010 1020,1000 1080,980 V${HORIZON}Z`, '#dd8a80', 'opacity=".8"'), soft(4))}
    ${group(skyline(), `${soft(2)} opacity=".7"`)}
    ${group(farTrees(HORIZON, 44, ['#b0648a', '#a85f86', '#c47a92']), soft(4))}
    ${box(0, HORIZON, WIDTH, HEIGHT - HORIZON, 'url(#lawn)')}
    ${group(farTrees(HORIZON + 20, 30, ['#7e4678', '#8a4d80', '#985a8c']), soft(2))}
    ${group(farJacaranda(110, HORIZON + 70, 150), `${soft(2)} opacity=".85"`)}
    ${oval(SUN.x, HORIZON, 620, 190, 'url(#sun)', 'opacity=".75"')}
    ${group(fallenPetals(), soft(1))}
    ${jacaranda()}
    ${oval(540, 1430, 460, 130, '#1c0c24', `${soft(40)} opacity=".8"`)}
    ${oval(SUN.x, SUN.y, 600, 460, 'url(#sun)', 'opacity=".3" style="mix-blend-mode:screen"')}
    ${couple()}
    ${group(grass(), soft(1))}
    ${fallingPetals()}
    </g>
    ${nearPetals()}
    ${box(0, 1200, WIDTH, HEIGHT - 1200, 'url(#night)')}
    ${box(0, 0, WIDTH, HEIGHT, NIGHT, 'filter="url(#grain)" style="mix-blend-mode:overlay" opacity=".3"')}
  </svg>`;
