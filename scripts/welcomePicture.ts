import { between, box, fade, group, oval, path, randomFrom, times } from '../standin/portraits/brush';
import { type Clothes, drawBody } from '../standin/portraits/clothes';
import { drawFace, type Face } from '../standin/portraits/face';
import { drawHair, type Hair } from '../standin/portraits/hair';

const WIDTH = 960;
const HEIGHT = 2000;
const HAIR = '#1b1211';
const GOLD = '#e8b54a';
const DUSK = '#3a1d3f';

const random = randomFrom('welcome');

interface Person {
  face: Face;
  hair: Hair;
  clothes: Clothes;
  /** Degrees; the head leans to the side. */
  lean: number;
  place: string;
}

const man: Person = {
  face: { skin: '#70452f', jaw: 117, chin: 57, smile: 'wide', beard: 'short', hair: HAIR, turn: -0.8, lips: '#82453a' },
  hair: { kind: 'fade', colour: HAIR },
  clothes: { kind: 'shirt', colour: '#efe3d3', broad: true },
  lean: -8,
  place: 'translate(668 738) scale(1.14)',
};

const woman: Person = {
  face: { skin: '#835139', lashes: true, smile: 'wide', hair: HAIR, turn: 0.8, earrings: GOLD },
  hair: { kind: 'bun', colour: HAIR, accent: GOLD },
  clothes: { kind: 'wrap', colour: '#c2513f', print: '#f3c95c', necklace: GOLD },
  lean: 8,
  place: 'translate(332 836) scale(1.1)',
};

/** With the low sun behind: a bright edge all around. */
function drawPerson(name: string, { face, hair, clothes, lean, place }: Person): string {
  const drawn = drawHair(random, hair, face);
  const head = `transform="rotate(${lean} 0 210)"`;
  const drawing = group(drawn.behind, head) + drawBody(face, clothes) + group(drawFace(face) + drawn.front, head);
  // Both people bring parts of the same names.
  const ownParts = drawing.replace(/id="/g, `id="${name}-`).replace(/url\(#(?!soft)/g, `url(#${name}-`);
  return group(group(ownParts, `transform="${place}"`), 'filter="url(#backlight)"');
}

const acacia = (place: string): string =>
  group(
    path(
      'M-8,0 C-2,-120 -20,-190 -60,-270 L-48,-274 C-14,-210 4,-180 10,-150 C20,-190 40,-230 84,-280 L94,-272 C50,-220 26,-150 20,0Z',
      DUSK,
    ) +
      oval(-70, -290, 120, 26, DUSK) +
      oval(70, -306, 150, 30, DUSK) +
      oval(0, -330, 110, 24, '#452450'),
    `transform="${place}"`,
  );

const blossoms = (x: number, y: number, count: number, spread: number): string =>
  times(count, () => {
    const [far, angle] = [Math.sqrt(random()) * spread, random() * Math.PI * 2];
    const colour = ['#8f6cc7', '#b79be0', '#7b58b4', '#c9a9ea'][Math.floor(random() * 4)] ?? '#8f6cc7';
    const [cx, cy] = [x + Math.cos(angle) * far, y + Math.sin(angle) * far * 0.6];
    return oval(cx, cy, between(random, 22, 44), between(random, 18, 36), colour, 'opacity=".85"');
  });

const sparks = (): string =>
  times(22, () => {
    const size = between(random, 8, 30);
    const opacity = between(random, 0.1, 0.35).toFixed(2);
    return oval(between(random, 0, WIDTH), between(random, 640, 1250), size, size, '#ffe6b0', `opacity="${opacity}"`);
  });

/** Two people who found each other, at sunset under a jacaranda. Below them it is dark, for the words. */
export const drawWelcome = (): string => `
  <svg xmlns="http://www.w3.org/2000/svg" width="${WIDTH}" height="${HEIGHT}" viewBox="0 0 ${WIDTH} ${HEIGHT}">
    <defs>
      ${[1, 2, 4, 6, 14, 24]
        .map(
          (size) =>
            `<filter id="soft${size}" x="-60%" y="-60%" width="220%" height="220%"><feGaussianBlur stdDeviation="${size}"/></filter>`,
        )
        .join('')}
      <filter id="backlight" x="-5%" y="-5%" width="110%" height="110%">
        <feGaussianBlur in="SourceAlpha" stdDeviation="7" result="inside"/>
        <feFlood flood-color="#ffb45e"/>
        <feComposite in2="inside" operator="out"/>
        <feComposite in2="SourceAlpha" operator="in" result="edge"/>
        <feBlend in="edge" in2="SourceGraphic" mode="screen"/>
      </filter>
      <radialGradient id="sun">
        <stop stop-color="#fff3c4"/>
        <stop offset=".35" stop-color="#ffe09a" stop-opacity=".85"/>
        <stop offset="1" stop-color="#ffb066" stop-opacity="0"/>
      </radialGradient>
      ${fade('sky', [
        [0, '#4b2f74'],
        [0.2, '#9c4a7c'],
        [0.4, '#ee7b5d'],
        [0.58, '#ffc06a'],
        [0.7, '#ffd98f'],
      ])}
      ${fade('warmth', [
        [0, '#ffb066', 0.45],
        [0.6, '#ffb066', 0.1],
        [1, '#3b1f57', 0.5],
      ])}
      ${fade('night', [
        [0, DUSK, 0],
        [0.42, '#31183a', 0.96],
        [0.5, '#2c1534', 1],
        [1, '#1d0f22', 1],
      ])}
    </defs>
    ${box(0, 0, WIDTH, HEIGHT, 'url(#sky)')}
    ${oval(480, 760, 620, 620, 'url(#sun)')}
    ${group(
      path('M-60,1060 C160,980 260,1010 380,1040 C520,980 700,960 1020,1050 V2000 H-60Z', '#a9506a') +
        path('M-60,1120 C200,1060 420,1110 560,1100 C720,1060 840,1090 1020,1120 V2000 H-60Z', '#7a3a5e') +
        acacia('translate(96 1120)') +
        acacia('translate(880 1110) scale(0.8)'),
      'filter="url(#soft6)"',
    )}
    ${group(sparks(), 'filter="url(#soft4)"')}
    ${drawPerson('man', man)}
    ${drawPerson('woman', woman)}
    ${group(blossoms(900, 60, 60, 260) + blossoms(760, 0, 40, 200) + blossoms(980, 240, 30, 130), 'filter="url(#soft6)"')}
    ${box(0, 0, WIDTH, HEIGHT, 'url(#warmth)', 'style="mix-blend-mode:soft-light"')}
    ${box(0, 1090, WIDTH, HEIGHT - 1090, 'url(#night)')}
  </svg>`;
