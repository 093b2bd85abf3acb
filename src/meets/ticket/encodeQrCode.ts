import { encode } from 'uqr';

/** Corrected by 15 %, as a scratched screen needs it. */
const OPTIONS = { ecc: 'M', border: 0 } as const;

/** The rows of the code; "1" is dark. */
export function encodeQrCode(text: string): string[] {
  // As bytes, because the library cuts letters beyond the alphabet short.
  const bytes = [...new TextEncoder().encode(text)];
  try {
    return encode(bytes, OPTIONS).data.map((row) => row.map(Number).join(''));
  } catch {
    throw new Error('This ticket is too long for a QR code.');
  }
}
