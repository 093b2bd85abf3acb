// @ts-check
const { mkdir, readdir, readFile, writeFile } = require('node:fs/promises');
const { join } = require('node:path');
const { withDangerousMod } = require('expo/config-plugins');

const NOTICE = /(^|\/)(licen[cs]e|notice|copying)(-\w+)?(\.(md|txt))?$/i;
/** Other packages, and what Gradle has left of an earlier build. */
const FOREIGN = /(^|\/)node_modules\/|android\/(build|\.cxx)\//i;
const FONT_NOTICE = '.LICENSE.txt';

/**
 * The notices of the fonts and of all packages but the ones that only developers need: each text once, below all that it
 * belongs to.
 *
 * @param {string} root
 */
async function collectNotices(root) {
  /** @type {Map<string, string[]>} */
  const owners = new Map();
  const add = (/** @type {string} */ text, /** @type {string} */ owner) =>
    owners.set(text.trim(), [...(owners.get(text.trim()) ?? []), owner]);

  const fonts = join(root, 'assets/fonts');
  for (const file of (await readdir(fonts)).filter((name) => name.endsWith(FONT_NOTICE)).sort()) {
    add(await readFile(join(fonts, file), 'utf8'), `${file.slice(0, -FONT_NOTICE.length)} (font)`);
  }
  /** @type {{ packages: Record<string, { version: string, license?: string, dev?: boolean }> }} */
  const { packages } = JSON.parse(await readFile(join(root, 'package-lock.json'), 'utf8'));
  for (const [path, { version, license, dev }] of Object.entries(packages)) {
    // Some are for another kind of machine, and not installed.
    const files = path && !dev ? await readdir(join(root, path), { recursive: true }).catch(() => []) : [];
    if (files.length === 0) continue;
    const owner = `${path.replace(/.*node_modules\//, '')} ${version}`;
    const notices = files.filter((file) => NOTICE.test(file) && !FOREIGN.test(file)).sort();
    for (const file of notices) add(await readFile(join(root, path, file), 'utf8'), owner);
    if (notices.length === 0) add(`License: ${license}`, owner);
  }
  return [...owners].map(([text, names]) => `${names.join(', ')}\n\n${text}\n`).join(`\n${'-'.repeat(80)}\n\n`);
}

/**
 * The packages that the app is made of ask that their notices go with it. Nothing in the app reads them.
 *
 * @type {import('expo/config-plugins').ConfigPlugin}
 */
module.exports = (config) =>
  withDangerousMod(config, [
    'android',
    async (project) => {
      const { platformProjectRoot, projectRoot } = project.modRequest;
      const assets = join(platformProjectRoot, 'app/src/main/assets');
      await mkdir(assets, { recursive: true });
      await writeFile(join(assets, 'notices.txt'), await collectNotices(projectRoot));
      return project;
    },
  ]);
