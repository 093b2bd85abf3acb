import { copyFile, mkdir, readdir, readFile, rm, symlink, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import components from '../assets/launcher/components.json';
import icons from '../assets/launcher/icons.json';
import { loadCertificate } from '../standin/certificate';
import { type CommandResult, RELEASE_SETTINGS, ROOT, runCommand, runExpo, runTool } from './bundle';

const INVITE_HOST = 'invite.livoza.example';
const UPDATES_URL = 'https://updates.livoza.example';
const BUILD_NUMBER = '1000';

const SETTINGS = { INVITE_HOST, EXPO_PUBLIC_UPDATES_URL: UPDATES_URL, GOOGLE_SERVICES_FILE: 'google-services.json' };
const KEY = { KEYSTORE_FILE: 'livoza.keystore', KEYSTORE_PASSWORD: 'secret', KEYSTORE_KEY_ALIAS: 'livoza' };

/** Each is made over the project of the one before: our plugins must not write anything into it twice. */
const RELEASES = [
  {
    settings: { BUILD_NUMBER: '999', EXPO_PUBLIC_UPDATE_CHANNEL: 'production-apk-website' },
    task: 'packageRelease',
    packing: ['reactNativeArchitectures=armeabi-v7a,arm64-v8a\n', 'expo.useLegacyPackaging=true'],
  },
  {
    settings: { BUILD_NUMBER, EXPO_PUBLIC_UPDATE_CHANNEL: 'production-play' },
    task: 'packageReleaseBundle',
    packing: ['reactNativeArchitectures=armeabi-v7a,arm64-v8a,x86,x86_64\n', 'expo.useLegacyPackaging=false'],
  },
];

/** What must be in the Android manifest for the app to do its work. */
const NEEDED = [
  'android.permission.ACCESS_COARSE_LOCATION',
  'android.permission.ACCESS_FINE_LOCATION',
  'android.permission.CAMERA',
  'android.permission.INTERNET',
  'android.permission.POST_NOTIFICATIONS',
  'android.permission.USE_BIOMETRIC',
  'android.permission.VIBRATE',
  'default_notification_channel_id',
  'default_notification_icon',
  'android:scheme="livoza"',
  '<intent-filter android:autoVerify="true"',
  '|fontScale|fontWeightAdjustment|layoutDirection|locale|navigation"',
  `android:scheme="https" android:host="${INVITE_HOST}"`,
  `EXPO_UPDATE_URL" android:value="${UPDATES_URL}"`,
  'EXPO_UPDATES_CHECK_ON_LAUNCH" android:value="ERROR_RECOVERY_ONLY"',
  '{&quot;expo-channel-name&quot;:&quot;production-play&quot;}',
];

/** Libraries bring these in when their manifests are merged, so it isn't enough that ours leaves them out. */
const REFUSED = [
  'READ_EXTERNAL_STORAGE',
  'RECEIVE_BOOT_COMPLETED',
  'RECORD_AUDIO',
  'SYSTEM_ALERT_WINDOW',
  'WRITE_EXTERNAL_STORAGE',
];

/** The app does without them where they are missing, and nobody would notice. */
const OWN_MODULES = [
  'launchericon.LauncherIconModule',
  'navigationbuttons.NavigationButtonsModule',
  'steadyclock.SteadyClockModule',
];

/** Generates the Android project beside the sources, so that a developer's own android/ stays as it is. */
async function generateProject(folder: string): Promise<CommandResult> {
  await rm(folder, { recursive: true, force: true });
  await mkdir(folder, { recursive: true });
  for (const file of ['app.config.js', 'package.json', 'package-lock.json']) {
    await copyFile(join(ROOT, file), join(folder, file));
  }
  for (const name of ['node_modules', 'assets', 'modules', 'plugins', 'buildSettings.js'])
    await symlink(join(ROOT, name), join(folder, name));
  await writeFile(join(folder, SETTINGS.GOOGLE_SERVICES_FILE), '{}');

  for (const { settings, task, packing } of RELEASES) {
    const environment = { ...RELEASE_SETTINGS, ...SETTINGS, ...settings, ...KEY };
    const options = ['-p', 'android', '--no-install', '--no-clean'];
    const generated = await runExpo(['prebuild', ...options], { cwd: folder, environment });
    if (!generated.ok) return generated;
    const properties = await readFile(join(folder, 'android/gradle.properties'), 'utf8');
    const lacking = packing.filter((text) => !properties.includes(text));
    if (lacking.length > 0) return { ok: false, output: `The Gradle properties lack ${lacking.join()}.` };
    // As Gradle does it.
    const check = [join(ROOT, 'scripts/checkRelease.js'), 'android/build-settings.json', task];
    const allowed = await runCommand(process.execPath, check, { cwd: folder, environment });
    if (!allowed.ok) return allowed;
  }
  return { ok: true, output: '' };
}

export async function checkAndroidProject(): Promise<CommandResult> {
  const folder = join(ROOT, 'output', 'android-project');
  const generated = await generateProject(folder);
  if (!generated.ok) return generated;

  const app = join(folder, 'android', 'app');
  const lines = (await readFile(join(app, 'src/main/AndroidManifest.xml'), 'utf8')).split('\n');
  const isRemoval = (line: string) => line.includes('tools:node="remove"');
  const kept = lines.filter((line) => !isRemoval(line)).join('\n');
  const removed = lines.filter(isRemoval).join('\n');
  const problems = [
    ...NEEDED.filter((text) => !kept.includes(text)).map((text) => `The manifest lacks ${text}.`),
    ...REFUSED.filter((name) => kept.includes(name) || !removed.includes(`android.permission.${name}"`)).map(
      (name) => `The manifest must refuse ${name}.`,
    ),
  ];
  const gradle = await readFile(join(app, 'build.gradle'), 'utf8');
  const signedWith = /buildTypes \{.*? release \{\s*signingConfig signingConfigs\.(\w+)/s.exec(gradle)?.[1];
  if (signedWith !== 'release') problems.push(`A release is signed with the ${signedWith} key.`);
  for (const once of ["storeFile = System.getenv('KEYSTORE_FILE')", 'gradle.taskGraph.whenReady']) {
    if (gradle.split(once).length !== 2) problems.push(`Not exactly one "${once}" is in the Gradle file.`);
  }
  const build = /versionCode (\d+)/.exec(gradle)?.[1];
  if (build !== BUILD_NUMBER) problems.push(`The app is build ${build} instead of ${BUILD_NUMBER}.`);
  const texts = await readFile(join(app, 'src/main/res/values/strings.xml'), 'utf8');
  const takesOwnUpdates = texts.includes(`"expo_runtime_version">${BUILD_NUMBER}<`);
  if (!takesOwnUpdates) problems.push("The app takes another build's updates.");
  problems.push(...findIconProblems(kept), ...(await findTrustProblems(app)));
  const linked = await runTool('expo-modules-autolinking', ['resolve', '-p', 'android', '--json'], { cwd: folder });
  problems.push(...OWN_MODULES.filter((name) => !linked.output.includes(name)).map((name) => `${name} is missing.`));
  const notices = await readFile(join(app, 'src/main/assets/notices.txt'), 'utf8').catch(() => '');
  for (const [, name, version] of linked.output.matchAll(/"packageName":"([^"]+)".*?"packageVersion":"([^"]*)"/g)) {
    // Our own modules have no version.
    if (version && !notices.includes(`${name} ${version}`)) problems.push(`The notices lack that of ${name}.`);
  }
  return { ok: problems.length === 0, output: problems.join('\n') };
}

/** A debug build reaches the local service, and no release trusts its certificate. */
async function findTrustProblems(app: string): Promise<string[]> {
  const readAll = async (folder: string): Promise<string> => {
    const entries = await readdir(join(app, 'src', folder), { recursive: true, withFileTypes: true });
    const texts = entries.filter((entry) => entry.isFile() && /\.(xml|pem)$/.test(entry.name));
    return (await Promise.all(texts.map((entry) => readFile(join(entry.parentPath, entry.name), 'utf8')))).join('\n');
  };
  const { cert } = await loadCertificate();
  const debug = await readAll('debug');
  const trusts = [cert, 'networkSecurityConfig="@xml/local_service"', 'src="@raw/local_service"'];
  return [
    ...(trusts.every((text) => debug.includes(text)) ? [] : ['A debug build refuses the local service.']),
    ...(/BEGIN CERTIFICATE|networkSecurityConfig/.test(await readAll('main'))
      ? ['A release trusts more than it may.']
      : []),
  ];
}

/** The launcher must show the app once, by the icon that our own module switches. */
function findIconProblems(manifest: string): string[] {
  const aliases = manifest.match(/<activity-alias .*?<\/activity-alias>/gs) ?? [];
  const found = aliases.map((alias) =>
    /name="(\S+)" .*enabled="(\w+)".*name="app.livoza.launchericon" android:value="(\w+)"/s
      .exec(alias)
      ?.slice(1)
      .join(' '),
  );
  const expected = Object.entries(components).map(([key, name]) => `${name} ${key === 'livoza'} ${key}`);
  const entries = manifest.split('android.intent.category.LAUNCHER').length - 1;
  return [
    ...(found.join() === expected.join() ? [] : [`The launcher's icons are ${found}.`]),
    ...(entries === icons.length + 1 ? [] : ['The launcher shows the app beside its icons.']),
  ];
}
