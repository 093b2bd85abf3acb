const { BUILD_SETTINGS } = require('./buildSettings');

// What a shell holds for a release is none of the tests' business.
for (const { name } of BUILD_SETTINGS) delete process.env[name];

// Where the members live: a time of the service that is read as a local one is two hours off.
process.env.TZ = 'Africa/Harare';

/** What commands have made, copies of our own packages among it. */
const modulePathIgnorePatterns = ['<rootDir>/output/'];

/** Unit tests run on the browser's variants of src/device; journeys drive a real browser. */
module.exports = {
  // Ends only what hangs: a busy machine takes many times as long for a test as an idle one.
  testTimeout: 300_000,
  projects: [
    {
      displayName: 'unit',
      globalSetup: '<rootDir>/jest.certificate.js',
      modulePathIgnorePatterns,
      preset: 'jest-expo/web',
      testEnvironment: '<rootDir>/jest.environment.js',
      setupFiles: ['fake-indexeddb/auto', '<rootDir>/jest.dialogs.js'],
      testMatch: ['<rootDir>/src/**/*.test.{ts,tsx}', '<rootDir>/standin/**/*.test.ts', '<rootDir>/*.test.ts'],
      moduleNameMapper: { '/sqlWasm$': '<rootDir>/jest.sqlWasm.js' },
    },
    {
      displayName: 'journeys',
      globalSetup: '<rootDir>/jest.certificate.js',
      modulePathIgnorePatterns,
      testEnvironment: 'node',
      transform: { '\\.ts$': '<rootDir>/jest.journeys.js' },
      testMatch: ['<rootDir>/e2e/**/*.test.ts'],
    },
  ],
};
