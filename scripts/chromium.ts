import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';
import { runCommand } from './bundle';

const NAMES = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];

/** The browser that the journeys use: the one named by CHROMIUM, else the first on PATH. */
export function findChromium(): string | null {
  if (process.env.CHROMIUM) return process.env.CHROMIUM;
  const path: string = process.env.PATH ?? '';
  const folders = path.split(delimiter);
  const candidates = NAMES.flatMap((name) => folders.map((folder) => join(folder, name)));
  return candidates.find(isProgram) ?? null;
}

function isProgram(path: string): boolean {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

/** Installs Debian's package where this user may; false when there is still no browser. */
export async function ensureChromium(): Promise<boolean> {
  if (findChromium()) return true;
  if (process.getuid?.() !== 0) return false;
  console.log('Installing Chromium…');
  const environment = { DEBIAN_FRONTEND: 'noninteractive' };
  await runCommand('apt-get', ['update'], { environment });
  await runCommand('apt-get', ['install', '-y', '--no-install-recommends', 'chromium'], { environment });
  return findChromium() !== null;
}
