// @ts-check
const { AndroidConfig, withAndroidManifest } = require('expo/config-plugins');

/** React Native sizes its texts anew by itself; the others change nothing about the app. */
const TAKEN_IN_STRIDE = ['fontScale', 'fontWeightAdjustment', 'layoutDirection', 'locale', 'navigation'];

/**
 * The app's window outlives a change of the phone's language or font size. In one that Android makes anew while the app
 * runs, Expo's photo picker can't be opened any more.
 *
 * @type {import('expo/config-plugins').ConfigPlugin}
 */
module.exports = (config) =>
  withAndroidManifest(config, (project) => {
    const { $ } = AndroidConfig.Manifest.getMainActivityOrThrow(project.modResults);
    const changes = new Set([...($['android:configChanges'] ?? '').split('|').filter(Boolean), ...TAKEN_IN_STRIDE]);
    $['android:configChanges'] = [...changes].join('|');
    return project;
  });
