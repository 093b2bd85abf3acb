// Starts a command of this project on a machine that may have nothing yet but Node.
import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

const OLDEST_NODE = '20.19';
const COMMANDS = { start: 'standin/main.ts', check: 'scripts/check.ts' };

const root = join(dirname(fileURLToPath(import.meta.url)), '..');
const [command, ...rest] = process.argv.slice(2);

function fail(message) {
  console.error(message);
  process.exit(1);
}

function run(program, args, options = {}) {
  const { status, error } = spawnSync(program, args, { cwd: root, stdio: 'inherit', ...options });
  if (error) fail(`${program} could not be run: ${error.message}`);
  return status ?? 1;
}

if (process.versions.node.localeCompare(OLDEST_NODE, 'en', { numeric: true }) < 0) {
  fail(`Livoza needs Node ${OLDEST_NODE} or newer; this is ${process.version}.`);
}
const script = COMMANDS[command];
if (!script) fail(`There is no command "${command}"; take one of: ${Object.keys(COMMANDS).join(', ')}.`);

const marker = join(root, 'node_modules', '.installed-lock');
const lock = createHash('sha256')
  .update(readFileSync(join(root, 'package-lock.json')))
  .digest('hex');
const installed = (() => {
  try {
    return readFileSync(marker, 'utf8');
  } catch {
    return '';
  }
})();
if (installed !== lock) {
  console.log('Installing packages…');
  if (run('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error']) !== 0)
    fail('The packages could not be installed.');
  writeFileSync(marker, lock);
}

// The terminal's Ctrl-C reaches the command itself, which then ends with its own code.
process.on('SIGINT', () => {});
process.exit(run(process.execPath, [join('node_modules', 'tsx', 'dist', 'cli.mjs'), script, ...rest]));
