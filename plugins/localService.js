// @ts-check
const { mkdir, readFile, writeFile } = require('node:fs/promises');
const { join } = require('node:path');
const { withDangerousMod } = require('expo/config-plugins');

/** The JavaScript of a debug build comes over a connection without a certificate. */
const SECURITY = `<?xml version="1.0" encoding="utf-8"?>
<network-security-config>
  <base-config cleartextTrafficPermitted="true">
    <trust-anchors>
      <certificates src="system" />
      <certificates src="@raw/local_service" />
    </trust-anchors>
  </base-config>
</network-security-config>
`;

const ATTRIBUTE = 'android:networkSecurityConfig="@xml/local_service"';

/**
 * Debug builds trust the certificate of this machine's local service. All of it lies among their own sources, which no
 * release takes in.
 *
 * @type {import('expo/config-plugins').ConfigPlugin}
 */
module.exports = (config) =>
  withDangerousMod(config, [
    'android',
    async (project) => {
      // Here, because every command that reads the app's configuration loads this file.
      const { loadCertificate } = require('../standin/certificate');
      const debug = join(project.modRequest.platformProjectRoot, 'app/src/debug');
      const write = async (/** @type {string} */ folder, /** @type {string} */ name, /** @type {string} */ text) => {
        await mkdir(join(debug, 'res', folder), { recursive: true });
        await writeFile(join(debug, 'res', folder, name), text);
      };
      await write('raw', 'local_service.pem', (await loadCertificate()).cert);
      await write('xml', 'local_service.xml', SECURITY);

      const path = join(debug, 'AndroidManifest.xml');
      const manifest = await readFile(path, 'utf8');
      if (manifest.includes(ATTRIBUTE)) return project;
      const trusting = manifest.replace('<application ', `<application ${ATTRIBUTE} `);
      if (trusting === manifest) {
        throw new Error(
          'The template of the Android project has changed: plugins/localService.js finds no application.',
        );
      }
      await writeFile(path, trusting);
      return project;
    },
  ]);
