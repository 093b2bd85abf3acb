// A worker is done when nothing of its tests is open any more. To take its memory apart as well lasts longer than Jest
// waits before it speaks of leaks. Jest's main process must end by itself: it sets the outcome on its way out.
const isWorker = process.argv[1]?.includes('jest-worker');
if (isWorker) process.once('exit', () => process.exit());

module.exports = require('jest-fixed-jsdom');
