const { getDefaultConfig } = require('expo/metro-config');
const { buildSettingProblems } = require('./buildSettings');

// Every bundle passes here, also the one that Gradle asks for; only now is it known to be a release.
const problems = buildSettingProblems(process.env, { release: process.env.NODE_ENV === 'production' });
if (problems.length > 0) throw new Error(problems.join('\n'));

const config = getDefaultConfig(__dirname);
// SQLite's compiled code, which only the browser bundle holds.
config.resolver.assetExts.push('wasm');

// Settings are written into the compiled modules; without this, a changed one would meet the old modules in the cache.
config.cacheVersion = JSON.stringify(
  Object.entries(process.env)
    .filter(([name]) => name.startsWith('EXPO_PUBLIC_'))
    .sort(),
);

// A module is evaluated when it is first used, not when the app starts. One that has to act unasked needs an import
// without names.
config.transformer.getTransformOptions = async () => ({
  transform: { experimentalImportSupport: true, inlineRequires: true },
});

module.exports = config;
