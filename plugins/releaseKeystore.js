// @ts-check
const { CodeGenerator, withAppBuildGradle } = require('expo/config-plugins');
const { NEWEST_INSTALLED_BUILD } = require('../buildSettings');

/** Gradle reads them when it builds, so that no password lies in the generated project. */
const KEYSTORE = `        release {
            storeFile = System.getenv('KEYSTORE_FILE') ? file(System.getenv('KEYSTORE_FILE')) : null
            storePassword = System.getenv('KEYSTORE_PASSWORD')
            keyAlias = System.getenv('KEYSTORE_KEY_ALIAS')
            keyPassword = System.getenv('KEYSTORE_KEY_PASSWORD') ?: System.getenv('KEYSTORE_PASSWORD')
        }`;

/** Also from .env.local, which Gradle doesn't read. */
const hasChannel = () => Boolean(process.env.EXPO_PUBLIC_UPDATE_CHANNEL?.trim());

/** Asked before the first task runs: what is missing would fail after minutes of compiling, or not before members notice. */
const refusal = () => `gradle.taskGraph.whenReady { graph ->
    def isRelease = ['packageRelease', 'packageReleaseBundle'].any { graph.hasTask("\${project.path}:\${it}") }
    def missing = ['KEYSTORE_FILE', 'KEYSTORE_PASSWORD', 'KEYSTORE_KEY_ALIAS'].findAll { !System.getenv(it) }
    if (isRelease && missing) {
        throw new GradleException("A release is signed with your own key: set \${missing.join(', ')}. README.md tells more.")
    }
    if (isRelease && !file('google-services.json').exists()) {
        throw new GradleException('No push message would arrive: set GOOGLE_SERVICES_FILE, then run "expo prebuild" again.')
    }
    if (isRelease && !(System.getenv('EXPO_PUBLIC_UPDATE_CHANNEL') ?: ${hasChannel()})) {
        throw new GradleException('Its members would hear of no newer version: set EXPO_PUBLIC_UPDATE_CHANNEL. README.md tells more.')
    }
    def build = android.defaultConfig.versionCode
    def wanted = System.getenv('BUILD_NUMBER')
    if (isRelease && (build <= ${NEWEST_INSTALLED_BUILD} || (wanted && wanted.trim() != build.toString()))) {
        throw new GradleException("This project makes build \${build}: set BUILD_NUMBER, then run 'expo prebuild' again.")
    }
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
  // Each section takes the place of the one that an earlier "expo prebuild" wrote.
  const { contents } = CodeGenerator.mergeContents({
    src: signed,
    newSrc: KEYSTORE,
    tag: 'release-keystore',
    anchor: /^ {4}signingConfigs \{/,
    offset: 1,
    comment: '//',
  });
  return CodeGenerator.mergeContents({
    src: contents,
    newSrc: refusal(),
    tag: 'release-refusal',
    anchor: /^dependencies \{/,
    offset: 0,
    comment: '//',
  }).contents;
}

/** @type {import('expo/config-plugins').ConfigPlugin} */
module.exports = (config) =>
  withAppBuildGradle(config, (project) => {
    project.modResults.contents = withReleaseKeystore(project.modResults.contents);
    return project;
  });
