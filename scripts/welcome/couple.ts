import { box, fade, group, line, mix, oval, path } from '../../standin/portraits/brush';
import { soft } from './light';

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
      group(oval(0, 46, 53, 50, '#1a0c19'), 'filter="url(#curls)"'),
    'transform="rotate(21 0 114)"',
  );

/** Around her, with the hand on her shoulder. */
const arm = (): string =>
  path('M-66,150 C-100,168 -150,178 -212,172 C-226,171 -226,206 -210,208 C-150,214 -96,206 -58,192Z', 'url(#sleeve)') +
  line('M-70,194 C-110,206 -160,212 -206,207', '#1d0e24', 8, `${soft(4)} opacity=".8"`) +
  path('M-210,174 C-232,170 -246,176 -254,190 L-212,206Z', SKIN) +
  [0, 1, 2, 3]
    .map((finger) =>
      line(`M${-244 + finger * 9},188 Q${-254 + finger * 9},198 ${-252 + finger * 9},${209 + finger * 3}`, SKIN, 12),
    )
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

const LIGHT = `
    <defs>
      <filter id="backlight" x="-5%" y="-5%" width="110%" height="110%">
        <feGaussianBlur in="SourceAlpha" stdDeviation="3" result="blurred"/>
        <feOffset in="blurred" dx="2" dy="7" result="inside"/>
        <feFlood flood-color="#ffb98c"/>
        <feComposite in2="inside" operator="out"/>
        <feComposite in2="SourceAlpha" operator="in" result="edge"/>
        <feBlend in="edge" in2="SourceGraphic" mode="screen"/>
      </filter>
      <filter id="curls" x="-20%" y="-20%" width="140%" height="140%">
        <feTurbulence type="fractalNoise" baseFrequency=".12" numOctaves="2" seed="7"/>
        <feDisplacementMap in="SourceGraphic" scale="13" xChannelSelector="R" yChannelSelector="G"/>
      </filter>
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
    </defs>`;

/** Two people on a bench, she with her head on his shoulder. */
export const couple = (): string =>
  LIGHT +
  group(
    group(
      group(woman(), 'transform="translate(-152 24) rotate(5 0 400)"') + man() + arm(),
      'filter="url(#backlight)"',
    ) + bench(),
    'transform="translate(610 770) scale(1.2)"',
  );
