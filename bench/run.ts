import { join } from 'node:path';
import { build, type Plugin } from 'esbuild';

/**
 * Runs a measurement of this folder on real SQLite, as the browser has it: `npx tsx bench/run.ts stores`.
 * A measurement exports `run`, which prints its figures.
 */
const root = join(__dirname, '..');
const [name = 'stores'] = process.argv.slice(2);

const sqliteOfNode: Plugin = {
  name: 'sqlite-of-node',
  setup: ({ onResolve }) => onResolve({ filter: /\/sqlWasm$/ }, () => ({ path: join(root, 'jest.sqlWasm.js') })),
};

async function main(): Promise<void> {
  const outfile = join(root, 'output', 'bench', `${name}.js`);
  await build({
    stdin: {
      resolveDir: __dirname,
      contents: `
        import 'fake-indexeddb/auto';
        import { loadBrowserDatabases } from '../src/device/sqlite';
        import { run } from './${name}';
        loadBrowserDatabases().then(run);
      `,
    },
    outfile,
    bundle: true,
    packages: 'external',
    platform: 'node',
    resolveExtensions: ['.web.ts', '.ts', '.js'],
    plugins: [sqliteOfNode],
  });
  require(outfile);
}

void main();
