// @ts-check
const { CodeGenerator, withAppBuildGradle } = require('expo/config-plugins');

/** Gradle reads them when it builds, so that no password lies in the generated project. */
const KEYSTORE = `        release {
            storeFile = System.getenv('KEYSTORE_FILE') ? file(System.getenv('KEYSTORE_FILE')) : null
            storePassword = System.getenv('KEYSTORE_PASSWORD')
            keyAlias = System.getenv('KEYSTORE_KEY_ALIAS')
            keyPassword = System.getenv('KEYSTORE_KEY_PASSWORD') ?: System.getenv('KEYSTORE_PASSWORD')
        }`;

/**
 * Signs releases with the keystore of the build's settings. The template takes its debug key, which anybody has.
 *
 * @param {string} gradle
 */
function withReleaseKeystore(gradle) {
  const signed = gradle.replace(
    /(\n {8}release \{)(?:\n {12}\/\/.*)*(\n {12}signingConfig signingConfigs\.)debug/,
    '$1$2release',
  );
  if (!signed.includes('signingConfig signingConfigs.release')) {
    throw new Error('The template of the Android project has changed: plugins/releaseKeystore.js finds no signing.');
  }
  return CodeGenerator.mergeContents({
    src: signed,
    newSrc: KEYSTORE,
    tag: 'release-keystore',
    anchor: /^ {4}signingConfigs \{/,
    offset: 1,
    comment: '//',
  }).contents;
}

/** @type {import('expo/config-plugins').ConfigPlugin} */
module.exports = (config) =>
  withAppBuildGradle(config, (project) => {
    project.modResults.contents = withReleaseKeystore(project.modResults.contents);
    return project;
  });
