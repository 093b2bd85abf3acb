// @ts-check
const { mkdir, readFile, writeFile } = require('node:fs/promises');
const { dirname, join } = require('node:path');
const { generate } = require('selfsigned');

/** @typedef {{ cert: string, private: string }} Certificate */

const PATH = join(__dirname, '..', 'output', 'local-certificate.json');
const DAYS = 365;

/**
 * One certificate for "localhost", made on the spot and kept, so that a browser asks about it only once. Debug builds of
 * the phone's app trust it from the time their project is generated.
 *
 * @returns {Promise<Certificate>}
 */
async function loadCertificate() {
  const stored = await readFile(PATH, 'utf8').then(
    (text) => /** @type {Certificate & { madeAt: number }} */ (JSON.parse(text)),
    () => null,
  );
  const ageDays = stored ? (Date.now() - stored.madeAt) / 86_400_000 : Number.POSITIVE_INFINITY;
  if (stored && ageDays < DAYS - 1) return stored;

  const made = await generate([{ name: 'commonName', value: 'localhost' }], {
    keySize: 2048,
    algorithm: 'sha256',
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
  await writeFile(PATH, JSON.stringify(certificate), { mode: 0o600 });
  return certificate;
}

module.exports = { loadCertificate };
