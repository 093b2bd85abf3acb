const { transformSync } = require('esbuild');

// Journeys hand functions to the browser, so these must stay as they are written.
module.exports = {
  process: (source, path) =>
    transformSync(source, { loader: 'ts', format: 'cjs', target: 'node20', sourcefile: path, sourcemap: 'inline' }),
};
