const { loadProjectEnv } = require('@expo/env');
const { getDefaultConfig } = require('expo/metro-config');
const { buildSettingProblems } = require('./buildSettings');
const { isLeftOut } = require('./leftOut');

// Expo's commands have done this already; the Gradle task that lists a release's assets has not.
loadProjectEnv(__dirname, { silent: true });

// As it was given: the bundler adds names of its own to the environment.
const environment = { ...process.env };

/** @param {boolean} release */
function demandSettings(release) {
  const problems = buildSettingProblems(environment, { release });
  if (problems.length > 0) throw new Error(problems.join('\n'));
}

demandSettings(false);

const config = getDefaultConfig(__dirname);
// SQLite's compiled code, which only the browser bundle holds.
config.resolver.assetExts.push('wasm');

config.resolver.resolveRequest = (context, name, platform) => {
  // The crash reporter's core lies in its package twice; one of them is enough.
  const isESMImport = context.isESMImport || name === '@sentry/core';
  const found = context.resolveRequest({ ...context, isESMImport }, name, platform);
  if (platform !== 'android' || context.dev || found.type !== 'sourceFile') return found;
  return isLeftOut(found.filePath) ? { type: 'empty' } : found;
};

// 63 kB that would run at each start, for streams of bytes that nothing here reads.
config.serializer.processModuleFilter = ({ path }) => !path.endsWith('/expo/virtual/streams.js');

// Settings are written into the compiled modules; without this, a changed one would meet the old modules in the cache.
config.cacheVersion = JSON.stringify(
  Object.entries(process.env)
    .filter(([name]) => name.startsWith('EXPO_PUBLIC_'))
    .sort(),
);

// A module is evaluated when it is first used, not when the app starts. One that has to act unasked needs an import
// without names. Expo's tree shaking would undo it: what leads to a module with side effects is then evaluated at once.
config.transformer.getTransformOptions = async (_entries, { dev, platform }) => {
  // Every bundle passes here, also the one that Gradle asks for; only now is it known to be a release.
  if (!dev && platform === 'android') demandSettings(true);
  return { transform: { experimentalImportSupport: true, inlineRequires: true } };
};

module.exports = config;
