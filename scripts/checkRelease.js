// @ts-check
const { readFileSync } = require('node:fs');
const { loadProjectEnv } = require('@expo/env');
const { releaseProblems } = require('../buildSettings');

/**
 * Gradle asks here, from the project's root, before the first task of a release: `checkRelease.js SETTINGS TASK...`,
 * with the file in which `plugins/releaseSettings.js` noted how the Android project was made.
 */
const [settings = '', ...tasks] = process.argv.slice(2);
const exported = { ...process.env };
loadProjectEnv(process.cwd(), { mode: 'production', silent: true });

const project = JSON.parse(readFileSync(settings, 'utf8'));
const problems = releaseProblems({ environment: process.env, exported, project, tasks });
if (problems.length > 0) {
  console.error(problems.join('\n'));
  process.exitCode = 1;
}
