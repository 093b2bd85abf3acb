// @ts-check

const { projectSettings } = require('./buildSettings');

/**
 * The result is read by the names of the environment variables and renamed here. A missing value
 * switches off its part of the config below: no updates address gives `{ enabled: false }`, no
 * channel sends no channel header, and no invite host leaves the app without intent filters, so
 * invite links open in the browser.
 */
const {
  EXPO_PUBLIC_UPDATES_URL: updatesUrl,
  EXPO_PUBLIC_UPDATE_CHANNEL: updateChannel,
  BUILD_NUMBER: buildNumber,
  INVITE_HOST: inviteHost,
  GOOGLE_SERVICES_FILE: googleServicesFile,
} = projectSettings(process.env);
/**
 * `Number` turns the variable's text into a number; a missing or unreadable one gives NaN and 0 is
 * falsy, so these become 1. The same value feeds both `versionCode` and `runtimeVersion`: '42'
 * gives 42 and '42', while 'abc' gives 1 and '1'. Builds that share a number therefore also count
 * as fit for each other's updates, so native changes need a new one.
 */
const versionCode = Number(buildNumber) || 1;

/** @type {import('expo/config').ExpoConfig} */
const config = {
  name: 'Livoza',
  slug: 'livoza',
  scheme: 'livoza',
  version: '1.0.0',
  orientation: 'portrait',
  userInterfaceStyle: 'automatic',
  icon: './assets/icon.png',
  platforms: ['android', 'web'],
  // An update fits the native code of one build: in another one it could crash at every start.
  runtimeVersion: String(versionCode),
  updates: updatesUrl
    ? {
        url: updatesUrl,
        // The app asks by itself, at moments when a reload loses nothing. One that crashes at its start can't.
        checkAutomatically: 'ON_ERROR_RECOVERY',
        requestHeaders: updateChannel ? { 'expo-channel-name': updateChannel } : {},
      }
    : { enabled: false },
  android: {
    package: 'app.livoza.mobile',
    versionCode,
    adaptiveIcon: { foregroundImage: './assets/icon-foreground.png', backgroundColor: '#9A579A' },
    googleServicesFile,
    allowBackup: false,
    permissions: [
      'ACCESS_COARSE_LOCATION',
      'ACCESS_FINE_LOCATION',
      'CAMERA',
      'INTERNET',
      'POST_NOTIFICATIONS',
      'USE_BIOMETRIC',
      'VIBRATE',
    ],
    // Libraries ask for them; the photo picker and our own files need none.
    blockedPermissions: [
      'android.permission.READ_EXTERNAL_STORAGE',
      'android.permission.RECEIVE_BOOT_COMPLETED',
      'android.permission.RECORD_AUDIO',
      'android.permission.SYSTEM_ALERT_WINDOW',
      'android.permission.WRITE_EXTERNAL_STORAGE',
    ],
    intentFilters: inviteHost
      ? [
          {
            action: 'VIEW',
            autoVerify: true,
            data: [{ scheme: 'https', host: inviteHost }],
            category: ['BROWSABLE', 'DEFAULT'],
          },
        ]
      : [],
  },
  web: { bundler: 'metro', output: 'single', favicon: './assets/icon.png' },
  plugins: [
    [
      'expo-splash-screen',
      {
        image: './assets/splash.png',
        backgroundColor: '#F8F6F8',
        imageWidth: 160,
        dark: { image: './assets/splash.png', backgroundColor: '#050505' },
      },
    ],
    ['expo-notifications', { icon: './assets/notification.png', color: '#9A579A', defaultChannel: 'default' }],
    ['expo-camera', { recordAudioAndroid: false }],
    ['expo-image-picker', { microphonePermission: false }],
    ['expo-secure-store', { configureAndroidBackup: true }],
    'expo-location',
    'expo-local-authentication',
    'expo-sqlite',
    'expo-font',
    'expo-asset',
    './plugins/lastingWindow',
    './plugins/launcherIcons',
    './plugins/localService',
    './plugins/notices',
    './plugins/releaseKeystore',
    './plugins/releaseSettings',
    './plugins/websitePackage',
  ],
  experiments: { reactCompiler: true },
};

// A finished object, not a function: the environment is read once, while the module loads, so the
// variables must be set before Expo requires it.
module.exports = config;
