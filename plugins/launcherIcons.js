// @ts-check
const { copyFile, mkdir, writeFile } = require('node:fs/promises');
const { join } = require('node:path');
const { AndroidConfig, withAndroidManifest, withDangerousMod } = require('expo/config-plugins');
const icons = require('../assets/launcher/icons.json');

/**
 * Android remembers under these names which icon a member has chosen, and home screens what they hold. Under another
 * name, "Livoza" would stand again on the phone of somebody who hid it.
 *
 * @type {Readonly<Record<string, string>>}
 */
const COMPONENTS = require('../assets/launcher/components.json');

function componentOf(/** @type {string} */ key) {
  const name = COMPONENTS[key];
  if (!name) throw new Error(`assets/launcher/components.json lacks the name of "${key}".`);
  return name;
}

const LAUNCHER = 'android.intent.category.LAUNCHER';

/** Written out: "expo prebuild" also runs over a project in which the activity has lost its own. */
const ENTRY = {
  action: [{ $: { 'android:name': 'android.intent.action.MAIN' } }],
  category: [{ $: { 'android:name': LAUNCHER } }],
};

/** Launchers cut their own shape out of the ground; the picture lies where every shape shows it. */
const shapedIcon = (/** @type {string} */ key, /** @type {string} */ color) => `<?xml version="1.0" encoding="utf-8"?>
<adaptive-icon xmlns:android="http://schemas.android.com/apk/res/android">
  <background><color android:color="${color}" /></background>
  <foreground><inset android:drawable="@drawable/launcher_${key}" android:inset="16.67%" /></foreground>
</adaptive-icon>
`;

/** @type {import('expo/config-plugins').ConfigPlugin} */
const withPictures = (config) =>
  withDangerousMod(config, [
    'android',
    async (project) => {
      const { platformProjectRoot, projectRoot } = project.modRequest;
      const resources = join(platformProjectRoot, 'app/src/main/res');
      const plain = join(resources, 'drawable-nodpi');
      const old = join(resources, 'mipmap-xxxhdpi');
      const shaped = join(resources, 'mipmap-anydpi-v26');
      for (const folder of [plain, old, shaped]) await mkdir(folder, { recursive: true });
      for (const { key, color } of icons) {
        const picture = join(projectRoot, 'assets/launcher', `${key}.png`);
        await copyFile(picture, join(plain, `launcher_${key}.png`));
        await copyFile(picture, join(old, `launcher_${key}.png`));
        await writeFile(join(shaped, `launcher_${key}.xml`), shapedIcon(key, color));
      }
      return project;
    },
  ]);

/**
 * The launcher shows an alias of the app's activity, one for each icon, of which `modules/launcher-icon` enables the
 * chosen one. The activity itself leaves the launcher: it can't be switched off, and would stand beside the others.
 *
 * @type {import('expo/config-plugins').ConfigPlugin}
 */
const withAliases = (config) =>
  withAndroidManifest(config, (project) => {
    const application = AndroidConfig.Manifest.getMainApplicationOrThrow(project.modResults);
    const activity = AndroidConfig.Manifest.getMainActivityOrThrow(project.modResults);
    const alias = (/** @type {string} */ key, /** @type {object} */ look) => ({
      $: {
        'android:name': componentOf(key),
        'android:targetActivity': '.MainActivity',
        'android:exported': /** @type {const} */ ('true'),
        ...look,
      },
      'intent-filter': [ENTRY],
      // By this the module finds it, whatever its name.
      'meta-data': [{ $: { 'android:name': 'app.livoza.launchericon', 'android:value': key } }],
    });
    activity['intent-filter'] = activity['intent-filter']?.filter(
      ({ category }) => !category?.some(({ $ }) => $['android:name'] === LAUNCHER),
    );
    application['activity-alias'] = [
      alias('livoza', { 'android:enabled': 'true' }),
      ...icons.map(({ key, label }) =>
        alias(key, {
          'android:enabled': 'false',
          'android:icon': `@mipmap/launcher_${key}`,
          'android:roundIcon': `@mipmap/launcher_${key}`,
          'android:label': label,
        }),
      ),
    ];
    return project;
  });

/** @type {import('expo/config-plugins').ConfigPlugin} */
module.exports = (config) => withAliases(withPictures(config));
