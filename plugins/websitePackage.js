// @ts-check
const { AndroidConfig } = require('expo/config-plugins');
const { projectSettings } = require('../buildSettings');

const isForWebsite = () => projectSettings(process.env).EXPO_PUBLIC_UPDATE_CHANNEL === 'production-apk-website';

/**
 * Members download the website's package as it is, and pay for each megabyte: it holds the native code of phones alone,
 * compressed. A store cuts its own package out of the bundle for each phone. Emulators need the rest.
 */
module.exports = AndroidConfig.BuildProperties.createBuildGradlePropsConfigPlugin(
  [
    {
      propName: 'reactNativeArchitectures',
      propValueGetter: () => (isForWebsite() ? 'armeabi-v7a,arm64-v8a' : 'armeabi-v7a,arm64-v8a,x86,x86_64'),
    },
    { propName: 'expo.useLegacyPackaging', propValueGetter: () => String(isForWebsite()) },
  ],
  'websitePackage',
);
