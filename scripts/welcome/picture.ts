import { between, box, fade, group, mix, oval, path, times } from '../../standin/portraits/brush';
import { couple } from './couple';
import { farJacaranda, jacaranda } from './jacaranda';
import { near, pick, random, SUN, soft, sunlight } from './light';

const WIDTH = 1080;
const HEIGHT = 2250;
const HORIZON = 1120;
const NIGHT = '#140A14';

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

/** They lie thick under the crown and along the path that comes from the park. */
const fallenPetals = (): string =>
  times(3600, () => {
    const depth = random() ** 1.6;
    const y = HORIZON + 40 + depth * 700;
    const middle = 380 + Math.sin(depth * 3.4) * 210 * (1 - depth * 0.4);
    const x =
      random() < 0.5 ? middle + (random() + random() - 1) * (40 + depth * 420) : between(random, -20, WIDTH + 20);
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
  <svg xmlns="http://www.w3.org/2000/svg" width="960" height="2000" viewBox="0 0 ${WIDTH} ${HEIGHT}" color-interpolation-filters="sRGB">
    <defs>
      ${[1, 2, 4, 8, 16, 40]
        .map(
          (size) =>
            `<filter id="soft${size}" x="-60%" y="-60%" width="220%" height="220%"><feGaussianBlur stdDeviation="${size}"/></filter>`,
        )
        .join('')}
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
      ${group(farTrees(HORIZON + 20, 30, ['#8d5080', '#945686', '#9c5e8c']), soft(4))}
      ${group(farJacaranda(110, HORIZON + 70, 150), `${soft(2)} opacity=".85"`)}
      ${oval(110, HORIZON + 74, 110, 16, '#b9697c', soft(8))}
      ${oval(SUN.x, HORIZON, 620, 190, 'url(#sun)', 'opacity=".75"')}
      ${group(fallenPetals(), soft(1))}
      ${jacaranda()}
      ${oval(540, 1430, 460, 130, '#1c0c24', `${soft(40)} opacity=".8"`)}
      ${oval(SUN.x, SUN.y, 600, 460, 'url(#sun)', 'opacity=".5" style="mix-blend-mode:screen"')}
      ${couple()}
      ${group(grass(), soft(1))}
      ${fallingPetals()}
    </g>
    ${nearPetals()}
    ${box(0, 1200, WIDTH, HEIGHT - 1200, 'url(#night)')}
    ${box(0, 0, WIDTH, HEIGHT, NIGHT, 'filter="url(#grain)" style="mix-blend-mode:overlay" opacity=".3"')}
  </svg>`;
