import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { generate } from 'selfsigned';
import { ROOT } from '../scripts/bundle';

interface Certificate {
  cert: string;
  private: string;
}

const PATH = join(ROOT, 'output', 'certificate.json');
const DAYS = 365;

/** One certificate for "localhost", made on the spot and kept, so that a browser asks about it only once. */
export async function loadCertificate(): Promise<Certificate> {
  // A file that can't be read counts as no certificate.
  const stored = await readFile(PATH, 'utf8').then(
    (text) => JSON.parse(text) as Certificate & { madeAt: number },
    () => null,
  );
  const ageDays = stored ? (Date.now() - stored.madeAt) / 86_400_000 : Number.POSITIVE_INFINITY;
  // Replaced from an age of 364 days on, so the one handed out has about a day or more left of its
  // 365.
  if (stored && ageDays < DAYS - 1) return stored;

  const made = await generate([{ name: 'commonName', value: 'localhost' }], {
    keySize: 2048,
    notAfterDate: new Date(Date.now() + DAYS * 86_400_000),
    extensions: [
      {
        name: 'subjectAltName',
        altNames: [
          { type: 2, value: 'localhost' },
          { type: 7, ip: '127.0.0.1' },
        ],
      },
    ],
  });
  const certificate = { cert: made.cert, private: made.private, madeAt: Date.now() };
  await mkdir(dirname(PATH), { recursive: true });
  // The file holds the private key, so it is created readable and writable by its owner only.
  await writeFile(PATH, JSON.stringify(certificate), { mode: 0o600 });
  return certificate;
}
