const isPrime = (number: number): boolean => {
  for (let divisor = 2; divisor * divisor <= number; divisor += 1) if (number % divisor === 0) return false;
  return true;
};

const PRIMES: number[] = [];
for (let number = 2; PRIMES.length < 64; number += 1) if (isPrime(number)) PRIMES.push(number);

/** The first 32 bits behind the point. */
const fraction = (number: number): number => Math.floor((number % 1) * 2 ** 32);

const START = PRIMES.slice(0, 8).map((prime) => fraction(prime ** (1 / 2)));
const ROUNDS = PRIMES.map((prime) => fraction(prime ** (1 / 3)));

const rotate = (word: number, bits: number): number => (word >>> bits) | (word << (32 - bits));

/** The message, a single bit, zeros up to a full block of 64 bytes, and the message's length in bits. */
function padded(message: Uint8Array): DataView {
  const bytes = new Uint8Array(Math.ceil((message.length + 9) / 64) * 64);
  bytes.set(message);
  bytes[message.length] = 0x80;
  const view = new DataView(bytes.buffer);
  view.setUint32(bytes.length - 4, message.length * 8);
  return view;
}

/** In hexadecimal digits. For names and other short texts: the phone has no digest of its own to call. */
export function sha256(message: Uint8Array): string {
  const state = Uint32Array.from(START);
  const view = padded(message);
  for (let block = 0; block < view.byteLength; block += 64) {
    const words = new Uint32Array(64);
    const at = (index: number) => words[index] ?? 0;
    let [a = 0, b = 0, c = 0, d = 0, e = 0, f = 0, g = 0, h = 0] = state;
    ROUNDS.forEach((constant, round) => {
      const early = at(round - 15);
      const late = at(round - 2);
      const spreadEarly = rotate(early, 7) ^ rotate(early, 18) ^ (early >>> 3);
      const spreadLate = rotate(late, 17) ^ rotate(late, 19) ^ (late >>> 10);
      words[round] =
        round < 16 ? view.getUint32(block + round * 4) : at(round - 16) + spreadEarly + at(round - 7) + spreadLate;

      const choice = (e & f) ^ (~e & g);
      const majority = (a & b) ^ (a & c) ^ (b & c);
      const first = h + (rotate(e, 6) ^ rotate(e, 11) ^ rotate(e, 25)) + choice + constant + at(round);
      const second = (rotate(a, 2) ^ rotate(a, 13) ^ rotate(a, 22)) + majority;
      [h, g, f, e, d, c, b, a] = [g, f, e, (d + first) | 0, c, b, a, (first + second) | 0];
    });
    [a, b, c, d, e, f, g, h].forEach((word, index) => {
      state[index] = (state[index] ?? 0) + word;
    });
  }
  return Array.from(state, (word) => word.toString(16).padStart(8, '0')).join('');
}
