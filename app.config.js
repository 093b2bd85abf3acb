// @ts-check

const updatesUrl = process.env.EXPO_PUBLIC_UPDATES_URL;
const updateChannel = process.env.EXPO_PUBLIC_UPDATE_CHANNEL;
const inviteHost = process.env.INVITE_HOST;
const version = '1.0.0';

/** @type {import('expo/config').ExpoConfig} */
const config = {
  name: 'Livoza',
  slug: 'livoza',
  scheme: 'livoza',
  version,
  orientation: 'portrait',
  userInterfaceStyle: 'automatic',
  icon: './assets/icon.png',
  platforms: ['android', 'web'],
  runtimeVersion: version,
  updates: updatesUrl
    ? {
        url: updatesUrl,
        // The app asks by itself, at moments when a reload loses nothing.
        checkAutomatically: 'NEVER',
        requestHeaders: updateChannel ? { 'expo-channel-name': updateChannel } : {},
      }
    : { enabled: false },
  android: {
    package: 'app.livoza.mobile',
    versionCode: Number(process.env.BUILD_NUMBER) || 1,
    adaptiveIcon: { foregroundImage: './assets/icon-foreground.png', backgroundColor: '#9A579A' },
    googleServicesFile: process.env.GOOGLE_SERVICES_FILE,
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
    './plugins/releaseKeystore',
  ],
  experiments: { reactCompiler: true },
};

module.exports = config;
