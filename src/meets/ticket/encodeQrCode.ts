/**
 * Encodes a text as a QR code: its bytes, error correction M, in the smallest version that holds them.
 * The tables and magic numbers are those of the standard (ISO/IEC 18004).
 */

/** By version, from 1 on: check bytes in each block, and the number of blocks. */
const CHECK_BYTES = [
  10, 16, 26, 18, 24, 16, 18, 22, 22, 26, 30, 22, 22, 24, 24, 28, 28, 26, 26, 26, 26, 28, 28, 28, 28, 28, 28, 28, 28,
  28, 28, 28, 28, 28, 28, 28, 28, 28, 28, 28,
];
const BLOCKS = [
  1, 1, 1, 2, 2, 4, 4, 4, 5, 5, 5, 8, 9, 9, 10, 10, 11, 13, 14, 16, 17, 17, 18, 20, 21, 23, 25, 26, 28, 29, 31, 33, 35,
  37, 38, 40, 43, 45, 47, 49,
];

const MASKS: readonly ((x: number, y: number) => boolean)[] = [
  (x, y) => (x + y) % 2 === 0,
  (_, y) => y % 2 === 0,
  (x) => x % 3 === 0,
  (x, y) => (x + y) % 3 === 0,
  (x, y) => (Math.floor(x / 3) + Math.floor(y / 2)) % 2 === 0,
  (x, y) => ((x * y) % 2) + ((x * y) % 3) === 0,
  (x, y) => (((x * y) % 2) + ((x * y) % 3)) % 2 === 0,
  (x, y) => (((x + y) % 2) + ((x * y) % 3)) % 2 === 0,
];

interface Version {
  number: number;
  /** Modules on each side. */
  size: number;
  checkBytes: number;
  blocks: number;
  /** Data and check bytes together. */
  bytes: number;
}

function describeVersion(checkBytes: number, index: number): Version {
  const number = index + 1;
  const size = 17 + 4 * number;
  const alignments = alignmentCentres(number).length;
  // What the finders, the timing lines and the format leave free, less the alignment marks and the version's own bits.
  const markModules = alignments > 0 ? 25 * (alignments ** 2 - 3) - 10 * (alignments - 2) : 0;
  const free = size ** 2 - 3 * 64 - 2 * (size - 16) - 31 - markModules - (number >= 7 ? 36 : 0);
  return { number, size, checkBytes, blocks: BLOCKS[index] ?? 1, bytes: Math.floor(free / 8) };
}

/** Along each axis. */
function alignmentCentres(version: number): number[] {
  if (version === 1) return [];
  const count = Math.floor(version / 7) + 2;
  const last = 10 + 4 * version;
  const step = version === 32 ? 26 : 2 * Math.ceil((last - 6) / (2 * (count - 1)));
  return Array.from({ length: count }, (_, index) => (index === 0 ? 6 : last - (count - 1 - index) * step));
}

/** The rows of the code, without the light frame around it; "1" is dark. */
export function encodeQrCode(text: string): string[] {
  const content = new TextEncoder().encode(text);
  const version = CHECK_BYTES.map(describeVersion).find((one) => content.length <= contentBytes(one));
  if (!version) throw new Error('This ticket is too long for a QR code.');
  const frame = drawFrame(version);
  const bits = bitsOf(withCheckBytes(dataBytes(content, version), version));
  const candidates = MASKS.map((mask, index) => {
    const modules = Uint8Array.from(frame);
    fillIn({ modules, size: version.size, bits, mask });
    drawFormat(modules, version.size, index);
    return rowsOf(modules, version.size);
  });
  const [best] = candidates.map((rows) => ({ rows, penalty: penaltyOf(rows) })).sort((a, b) => a.penalty - b.penalty);
  return best?.rows ?? [];
}

const countBits = ({ number }: Version): number => (number < 10 ? 8 : 16);
const dataLength = ({ bytes, blocks, checkBytes }: Version): number => bytes - blocks * checkBytes;
const contentBytes = (version: Version): number => Math.floor((8 * dataLength(version) - 4 - countBits(version)) / 8);

const toBits = (value: number, length: number): string => value.toString(2).padStart(length, '0');
const bitsOf = (bytes: readonly number[]): string => bytes.map((byte) => toBits(byte, 8)).join('');

function dataBytes(content: Uint8Array, version: Version): number[] {
  const length = dataLength(version);
  const head = `0100${toBits(content.length, countBits(version))}`;
  const bits = `${head}${bitsOf([...content])}0000`.slice(0, 8 * length);
  const bytes = (bits.match(/.{1,8}/g) ?? []).map((byte) => Number.parseInt(byte.padEnd(8, '0'), 2));
  const padding = Array.from({ length: length - bytes.length }, (_, index) => (index % 2 === 0 ? 0xec : 0x11));
  return [...bytes, ...padding];
}

/** Multiplies in the field of 256 elements with which the code corrects errors. */
function multiply(one: number, other: number): number {
  let product = 0;
  for (let bit = 7; bit >= 0; bit -= 1) {
    product = (product << 1) ^ (product & 0x80 ? 0x11d : 0);
    if ((other >> bit) & 1) product ^= one;
  }
  return product;
}

/** The polynomial whose roots are the first powers of 2, without its leading 1. */
function generatorOf(degree: number): number[] {
  let factors = [1];
  for (let index = 0, root = 1; index < degree; index += 1, root = multiply(root, 2)) {
    const raised = [...factors, 0];
    factors = raised.map((factor, place) => factor ^ multiply(factors[place - 1] ?? 0, root));
  }
  return factors.slice(1);
}

function checkBytesOf(data: readonly number[], generator: readonly number[]): number[] {
  let remainder = generator.map(() => 0);
  for (const byte of data) {
    const [first = 0, ...rest] = remainder;
    const lead = byte ^ first;
    remainder = generator.map((factor, place) => (rest[place] ?? 0) ^ multiply(factor, lead));
  }
  return remainder;
}

/** Bytes of all blocks in turn, so that a stain hurts each of them only a little. */
function withCheckBytes(data: readonly number[], { blocks, bytes, checkBytes }: Version): number[] {
  const generator = generatorOf(checkBytes);
  const shortBlocks = blocks - (bytes % blocks);
  const shortLength = Math.floor(bytes / blocks) - checkBytes;
  const parts = Array.from({ length: blocks }, (_, index) => {
    const start = index * shortLength + Math.max(0, index - shortBlocks);
    return data.slice(start, start + shortLength + (index < shortBlocks ? 0 : 1));
  });
  return [...inTurn(parts), ...inTurn(parts.map((part) => checkBytesOf(part, generator)))];
}

const inTurn = (parts: readonly (readonly number[])[]): number[] =>
  (parts.at(-1) ?? []).flatMap((_, place) => parts.flatMap((part) => part.slice(place, place + 1)));

/** A module that the data fills. */
const FREE = 2;

/** All that is the same in each code of a version; the places of the format are taken, but not yet filled in. */
function drawFrame({ number, size }: Version): Uint8Array {
  const modules = new Uint8Array(size * size).fill(FREE);
  const set = (x: number, y: number, dark: boolean) => {
    if (x >= 0 && y >= 0 && x < size && y < size) modules[y * size + x] = dark ? 1 : 0;
  };
  const drawRings = (centreX: number, centreY: number, rings: readonly boolean[]) => {
    const reach = rings.length - 1;
    for (let y = -reach; y <= reach; y += 1) {
      for (let x = -reach; x <= reach; x += 1) {
        set(centreX + x, centreY + y, rings[Math.max(Math.abs(x), Math.abs(y))] ?? false);
      }
    }
  };

  for (let place = 0; place < size; place += 1) {
    set(place, 6, place % 2 === 0);
    set(6, place, place % 2 === 0);
  }
  const far = size - 4;
  for (const [x, y] of [
    [3, 3],
    [far, 3],
    [3, far],
  ] as const)
    drawRings(x, y, [true, true, false, true, false]);
  const centres = alignmentCentres(number);
  const last = centres.at(-1);
  const isInFinder = (x: number, y: number) => (x === 6 && (y === 6 || y === last)) || (x === last && y === 6);
  for (const y of centres) for (const x of centres) if (!isInFinder(x, y)) drawRings(x, y, [true, false, true]);

  drawFormat(modules, size, 0);
  if (number >= 7) {
    const bits = withRemainder(number, 12, 0x1f25);
    for (let bit = 0; bit < 18; bit += 1) {
      const [near, along] = [Math.floor(bit / 3), size - 11 + (bit % 3)];
      set(near, along, isSet(bits, bit));
      set(along, near, isSet(bits, bit));
    }
  }
  return modules;
}

const isSet = (bits: number, bit: number): boolean => ((bits >> bit) & 1) === 1;

/** The value, followed by the remainder that lets a reader mend it. */
function withRemainder(value: number, length: number, divisor: number): number {
  let remainder = value;
  for (let bit = 0; bit < length; bit += 1) {
    remainder = (remainder << 1) ^ (isSet(remainder, length - 1) ? divisor : 0);
  }
  return (value << length) | remainder;
}

/** Twice, around the finders: error correction M, whose bits are 00, and the mask. */
function drawFormat(modules: Uint8Array, size: number, mask: number): void {
  const bits = withRemainder(mask, 10, 0x537) ^ 0x5412;
  for (let bit = 0; bit < 15; bit += 1) {
    const dark = isSet(bits, bit) ? 1 : 0;
    // The timing lines run through row and column 6.
    const down = bit < 6 ? bit : bit < 8 ? bit + 1 : size - 15 + bit;
    const across = bit < 8 ? size - 1 - bit : bit === 8 ? 7 : 14 - bit;
    modules[down * size + 8] = dark;
    modules[8 * size + across] = dark;
  }
  modules[(size - 8) * size + 8] = 1;
}

interface Filling {
  modules: Uint8Array;
  size: number;
  bits: string;
  mask: (x: number, y: number) => boolean;
}

/** In columns two modules wide, from the right, up and down in turn. */
function fillIn({ modules, size, bits, mask }: Filling): void {
  let next = 0;
  let isUpward = true;
  for (let right = size - 1; right > 0; right -= 2) {
    if (right === 6) right = 5;
    for (let step = 0; step < size; step += 1) {
      const y = isUpward ? size - 1 - step : step;
      for (const x of [right, right - 1]) {
        if (modules[y * size + x] !== FREE) continue;
        const isDark = bits[next] === '1';
        modules[y * size + x] = isDark !== mask(x, y) ? 1 : 0;
        next += 1;
      }
    }
    isUpward = !isUpward;
  }
}

const rowsOf = (modules: Uint8Array, size: number): string[] =>
  Array.from({ length: size }, (_, y) => modules.slice(y * size, (y + 1) * size).join(''));

/** How hard the code is to read: long runs, squares, what looks like a finder, and more dark than light. */
function penaltyOf(rows: readonly string[]): number {
  const columns = rows.map((_, x) => rows.map((row) => row[x]).join(''));
  let penalty = 0;
  for (const line of [...rows, ...columns]) {
    for (const run of line.match(/0{5,}|1{5,}/g) ?? []) penalty += run.length - 2;
    penalty += 40 * (line.match(/(?=10111010000|00001011101)/g)?.length ?? 0);
  }
  rows.slice(1).forEach((row, y) => {
    for (let x = 1; x < row.length; x += 1) {
      const square = `${rows[y]?.slice(x - 1, x + 1)}${row.slice(x - 1, x + 1)}`;
      if (square === '0000' || square === '1111') penalty += 3;
    }
  });
  const share = rows.join('').replaceAll('0', '').length / rows.length ** 2;
  return penalty + 10 * Math.floor(Math.abs(share - 0.5) * 20);
}
