import { build, type Plugin } from 'esbuild';
import { UNUSED, USED_ELSEWHERE } from '../leftOut';
import { type CommandResult, ROOT } from './bundle';

/**
 * A phone would meet a module that it needs, but that was left out, only when a member gets there. So every import is
 * followed here, as a browser's bundler does it that throws away what nothing uses.
 */
export async function checkLeftOutModules(): Promise<CommandResult> {
  const seen = new Set<string>();
  const { metafile } = await build({
    absWorkingDir: ROOT,
    entryPoints: ['src/device/startApp.ts', 'src/app/AppRoot.tsx'],
    outdir: 'output',
    bundle: true,
    write: false,
    metafile: true,
    format: 'esm',
    logLevel: 'silent',
    define: { __DEV__: 'false' },
    mainFields: ['react-native', 'module', 'main'],
    resolveExtensions: ['.android', '.native', ''].flatMap((form) => ['.tsx', '.ts', '.js'].map((end) => form + end)),
    loader: { '.js': 'jsx' },
    plugins: [followImports(seen)],
  });
  const used = Object.values(metafile.outputs).flatMap(({ inputs }) =>
    Object.keys(inputs).filter((file) => inputs[file]?.bytesInOutput && fits(UNUSED, `/${file}`)),
  );
  const idle = [...UNUSED, ...USED_ELSEWHERE].filter((pattern) => ![...seen].some((file) => pattern.test(file)));
  const problems = [
    ...used.map((file) => `${file} is used, but leftOut.js keeps it from phones.`),
    ...idle.map((pattern) => `No file fits ${pattern} of leftOut.js any more.`),
  ];
  return { ok: problems.length === 0, output: problems.join('\n') };
}

const fits = (patterns: readonly RegExp[], file: string) => patterns.some((pattern) => pattern.test(file));

const followImports = (seen: Set<string>): Plugin => ({
  name: 'follow imports',
  setup({ onResolve, resolve }) {
    onResolve({ filter: /./ }, async ({ path, pluginData, ...origin }) => {
      if (origin.kind === 'entry-point' || pluginData === 'asked') return;
      // React Native can't be read here and uses none of them. The library for gestures asks for the whole of the one for
      // animations, of which it takes a few hooks.
      const isOutside =
        /^(@?react-native|react)(\/|$)/.test(path) ||
        (origin.kind === 'require-call' && path === 'react-native-reanimated');
      if (isOutside) return { external: true };
      const found = await resolve(path, { ...origin, pluginData: 'asked' });
      seen.add(found.path);
      // Also pictures, and what a library only tries to find.
      if (found.errors.length > 0 || !/\.[jt]sx?$|\.json$/.test(found.path) || fits(USED_ELSEWHERE, found.path))
        return { external: true };
      return fits(UNUSED, found.path) ? { ...found, sideEffects: false } : found;
    });
  },
});
