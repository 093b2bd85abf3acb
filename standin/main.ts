import { parseArgs } from 'node:util';
import { buildSettingProblems } from '../buildSettings';
import { bundle, PAGE_FOLDER } from '../scripts/bundle';
import { MAIL_CODE } from './members';
import { plantSeed, SEED_NAMES, SEED_PASSWORD, type SeedName } from './seeds';
import { startStandin } from './server';

const ACCOUNTS_SHOWN = 7;

/** `npm start`: plants a world, serves it, and builds the app for the browser. */
async function main(): Promise<void> {
  const { values } = parseArgs({
    options: { port: { type: 'string', default: '4343' }, seed: { type: 'string', default: 'harare' } },
  });
  const port = Number(values.port);
  if (!Number.isInteger(port) || port < 1 || port > 65_535) fail(`--port takes a port number, not "${values.port}".`);
  const seed = SEED_NAMES.find((name) => name === values.seed);
  if (!seed) fail(`--seed takes one of: ${SEED_NAMES.join(', ')}.`);

  const problems = buildSettingProblems(process.env, { release: false });
  if (problems.length > 0) fail(problems.join('\n'));

  const world = plantSeed(seed as SeedName);
  const { origin } = await startStandin({ world, port }).catch((error: NodeJS.ErrnoException) =>
    fail(
      error.code === 'EADDRINUSE'
        ? `Port ${port} is busy. Take another with: npm start -- --port ${port + 1}`
        : error.message,
    ),
  );

  console.log('Building the app for the browser…');
  const built = await bundle('web', PAGE_FOLDER);
  if (!built.ok) fail(built.output);

  console.log(`\nLivoza is at ${origin}`);
  console.log('The certificate is made on this machine: the browser asks once whether to go on.');
  console.log(`Nothing is really sent: the code of every email is ${MAIL_CODE}.\n`);
  const accounts = world.members.filter(({ password }) => password).slice(0, ACCOUNTS_SHOWN);
  if (accounts.length === 0) return;
  console.log(`Sign in as one of these, with the password ${SEED_PASSWORD}`);
  for (const { email, username } of accounts) console.log(`  ${email ?? username}`);
}

function fail(message: string): never {
  console.error(message);
  process.exit(1);
}

void main();
