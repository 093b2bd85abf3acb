import { join } from 'node:path';
import { build, type Plugin } from 'esbuild';
import type { Page } from 'playwright-core';
import { ROOT } from '../scripts/bundle';
import { endApp } from './phone';

const WASM = '/lab/sqlite.wasm';

/** Only the app's own bundler can place SQLite's compiled code. */
const sqliteOfPage: Plugin = {
  name: 'sqlite-of-page',
  setup(building) {
    building.onLoad({ filter: /sqlWasm\.web\.ts$/ }, () => ({ contents: `export const sqlWasmUrl = '${WASM}';` }));
  },
};

/** Bundles a module of this folder that works on the phone's stores without the app. */
export async function buildLab(name: string): Promise<string> {
  const built = await build({
    stdin: {
      resolveDir: __dirname,
      contents: `
        import { loadBrowserDatabases } from '../src/device/sqlite';
        import './${name}';
        globalThis.databases = loadBrowserDatabases();
      `,
    },
    bundle: true,
    write: false,
    resolveExtensions: ['.web.ts', '.ts', '.js'],
    define: { 'process.env': '{}' },
    external: ['fs', 'path', 'crypto'],
    plugins: [sqliteOfPage],
  });
  return built.outputFiles[0]?.text ?? '';
}

/** In the app's place, with everything that the phone keeps. */
export async function openLab(page: Page, origin: string, script: string): Promise<void> {
  await page.route(`${origin}${WASM}`, (route) =>
    route.fulfill({
      contentType: 'application/wasm',
      path: join(ROOT, 'node_modules/sql.js/dist/sql-wasm-browser.wasm'),
    }),
  );
  await page.goto(`${origin}/lab`);
  await page.addScriptTag({ content: script });
  await page.evaluate('databases');
}

/** All that the phone keeps, as one text. The app is left for it. */
export async function readPhone(page: Page, origin: string): Promise<string> {
  const lab = await buildLab('storageLab');
  await endApp(page);
  await openLab(page, origin, lab);
  return page.evaluate<string>('storageLab.readAll()');
}
