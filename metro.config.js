const { getDefaultConfig } = require('expo/metro-config');

const config = getDefaultConfig(__dirname);
// SQLite's compiled code, which only the browser bundle holds.
config.resolver.assetExts.push('wasm');

module.exports = config;
