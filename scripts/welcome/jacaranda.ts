import { between, group, mix, oval, path, times } from '../../standin/portraits/brush';
import { near, random, SHADE, soft, sunlight } from './light';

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

const BARK = `
    <defs>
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
    </defs>`;

export function jacaranda(): string {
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
    BARK +
    group(cover({ size: 96, petals: 12, glow: -0.22 }, 1), `${soft(8)} opacity=".9"`) +
    group(wood, 'filter="url(#bark)"') +
    group(cover({ size: 60, petals: 22, glow: -0.06 }, 1), soft(2)) +
    group(cover({ size: 50, petals: 15, glow: 0.1 }, 0.7), soft(1))
  );
}

/** The avenue goes on in the haze. */
export function farJacaranda(x: number, y: number, size: number): string {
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
