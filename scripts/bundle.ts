import { spawn } from 'node:child_process';
import { join } from 'node:path';
import { BUILD_SETTINGS } from '../buildSettings';

export const ROOT = join(__dirname, '..');

/** Where the browser's bundle lies once it is built. */
export const PAGE_FOLDER = join(ROOT, 'output', 'web');

export interface CommandResult {
  ok: boolean;
  output: string;
}

/** Runs a program to its end and keeps what it prints. */
export function runCommand(
  program: string,
  args: readonly string[],
  options: { cwd?: string; environment?: Record<string, string>; onOutput?: (text: string) => void } = {},
): Promise<CommandResult> {
  return new Promise((resolve) => {
    const child = spawn(program, args, {
      cwd: options.cwd ?? ROOT,
      env: { ...process.env, ...options.environment },
      stdio: ['ignore', 'pipe', 'pipe'],
    });
    let output = '';
    const keep = (chunk: Buffer) => {
      output += chunk.toString();
      options.onOutput?.(chunk.toString());
    };
    child.stdout.on('data', keep);
    child.stderr.on('data', keep);
    child.on('error', (error) => resolve({ ok: false, output: error.message }));
    child.on('close', (code) => resolve({ ok: code === 0, output }));
  });
}

/** Runs a program that a package of this project brings. */
export const runTool = (
  name: string,
  args: readonly string[],
  options?: Parameters<typeof runCommand>[2],
): Promise<CommandResult> => runCommand(join(ROOT, 'node_modules', '.bin', name), args, options);

/**
 * A shell or `.env.local` may hold a release's settings; what is tried here must not talk to the members' service. An
 * empty one is taken for none, and also keeps Expo from looking for it in its files.
 */
const NO_SETTINGS = Object.fromEntries(BUILD_SETTINGS.map(({ name }) => [name, '']));

/** Runs Expo with no settings but the given ones. */
export const runExpo = (
  args: readonly string[],
  { cwd, environment }: { cwd?: string; environment?: Record<string, string> } = {},
): Promise<CommandResult> =>
  runTool('expo', args, { cwd, environment: { CI: '1', EXPO_OFFLINE: '1', ...NO_SETTINGS, ...environment } });

/** The browser's phone plays the Google sign-in, which a build offers only when it has client ids. */
const BROWSER_SETTINGS = {
  EXPO_PUBLIC_GOOGLE_WEB_CLIENT_ID: 'browser',
  EXPO_PUBLIC_GOOGLE_ANDROID_CLIENT_ID: 'browser',
};

/** Every bundle for the phone is a release, which doesn't go out without these. This one is never installed. */
export const RELEASE_SETTINGS = {
  EXPO_PUBLIC_PRODUCTION_API_ORIGIN: 'https://api.livoza.example',
  EXPO_PUBLIC_WEB_HOSTS: 'livoza.example',
  EXPO_PUBLIC_PAYMENT_GATEWAY_HOST: 'gateway.example',
  EXPO_PUBLIC_LEGAL_ORIGIN: 'https://livoza.example',
  EXPO_PUBLIC_SUPPORT_EMAIL: 'help@livoza.example',
  EXPO_PUBLIC_PUSH_PROJECT_ID: 'check',
};

/** One script for a page beside the app, from an entry file of its own. */
export const bundlePage = ({ entry, script, assets }: Record<'entry' | 'script' | 'assets', string>) =>
  runExpo(
    [
      ...['export:embed', '--platform', 'web', '--dev', 'false'],
      ...['--entry-file', entry, '--bundle-output', script, '--assets-dest', assets],
    ],
    { environment: BROWSER_SETTINGS },
  );

export const bundle = (platform: 'web' | 'android', folder: string): Promise<CommandResult> =>
  runExpo(['export', '-p', platform, '--output-dir', folder], {
    environment: platform === 'web' ? BROWSER_SETTINGS : RELEASE_SETTINGS,
  });
