import { copyFile, mkdir, readFile, rm, symlink } from 'node:fs/promises';
import { join } from 'node:path';
import { type CommandResult, ROOT, runExpo } from './bundle';

/** What must be in the Android manifest for the app to do its work, and what must not be there. */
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
];
const REFUSED = ['android.permission.RECORD_AUDIO', 'android.permission.SYSTEM_ALERT_WINDOW'];

/** Generates the Android project beside the sources, so that a developer's own android/ stays as it is. */
export async function checkAndroidProject(): Promise<CommandResult> {
  const folder = join(ROOT, 'output', 'android-project');
  await rm(folder, { recursive: true, force: true });
  await mkdir(folder, { recursive: true });
  for (const file of ['app.config.js', 'package.json']) {
    await copyFile(join(ROOT, file), join(folder, file));
  }
  for (const name of ['node_modules', 'assets']) await symlink(join(ROOT, name), join(folder, name));
  const generated = await runExpo(['prebuild', '-p', 'android', '--no-install'], { cwd: folder });
  if (!generated.ok) return generated;
  const manifest = await readFile(join(folder, 'android/app/src/main/AndroidManifest.xml'), 'utf8');
  // A plugin that refuses a permission leaves its line there, marked for removal.
  const kept = manifest
    .split('\n')
    .filter((line) => !line.includes('tools:node="remove"'))
    .join('\n');
  const problems = [
    ...NEEDED.filter((text) => !kept.includes(text)).map((text) => `The manifest lacks ${text}.`),
    ...REFUSED.filter((text) => kept.includes(text)).map((text) => `The manifest must not have ${text}.`),
  ];
  return { ok: problems.length === 0, output: problems.join('\n') };
}
