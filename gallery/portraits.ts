/** One of the local service's portraits, 4:5 like the photos that members upload. */
export const portrait = (name: string): string => `${location.origin}/photos/${name}-full.jpg`;

interface Picture {
  width: number;
  height: number;
  /** Where the figure stands, as a fraction of the width. */
  faceX?: number;
}

/** A figure in a picture of any shape. */
export function figure(hue: number, { width, height, faceX = 0.5 }: Picture): string {
  const [x, y, size] = [width * faceX, height * 0.42, Math.min(width, height)];
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">
    <defs><linearGradient id="sky" x2="0.4" y2="1">
      <stop stop-color="hsl(${hue},55%,74%)"/><stop offset="1" stop-color="hsl(${hue + 40},45%,38%)"/>
    </linearGradient></defs>
    <rect width="100%" height="100%" fill="url(#sky)"/>
    <ellipse cx="${x}" cy="${y + size * 0.72}" rx="${size * 0.42}" ry="${size * 0.4}" fill="hsl(${hue + 160},40%,40%)"/>
    <rect x="${x - size * 0.07}" y="${y + size * 0.1}" width="${size * 0.14}" height="${size * 0.3}" fill="#6b4230"/>
    <circle cx="${x}" cy="${y - size * 0.03}" r="${size * 0.2}" fill="#241714"/>
    <ellipse cx="${x}" cy="${y + size * 0.03}" rx="${size * 0.15}" ry="${size * 0.19}" fill="#7d4f3a"/>
  </svg>`;
  return `data:image/svg+xml,${encodeURIComponent(svg)}`;
}
