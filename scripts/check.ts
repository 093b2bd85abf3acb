import { readdir, readFile, rm, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { buildSettingProblems } from '../buildSettings';
import { bundleMediaLab } from '../e2e/mediaPage';
import { checkAndroidProject } from './androidProject';
import { bundle, type CommandResult, PAGE_FOLDER, ROOT, runTool } from './bundle';
import { ensureChromium } from './chromium';
import { checkCompiledComponents } from './compiledComponents';
import { checkLeftOutModules } from './leftOutModules';

const failed: string[] = [];
const tests = { passed: 0, failed: 0 };

/** `npm test`: every check of the project, those that don't wait for each other side by side. */
async function main(): Promise<void> {
  const problems = buildSettingProblems(process.env, { release: false });
  if (problems.length > 0) return end(problems.join('\n'));
  if (!(await ensureChromium())) {
    return end('The journeys need Chromium: install it, or name its program in the setting CHROMIUM.');
  }
  await Promise.all([
    check('types, phone', () => runTool('tsc', ['-p', 'tsconfig.json'])),
    check('types, browser', () => runTool('tsc', ['-p', 'tsconfig.web.json'])),
    check('format and lint', () => runTool('biome', ['ci', '--error-on-warnings'])),
    check('compiled components', checkCompiledComponents),
    check('unit tests', () => jest('unit')),
    check('Android project', checkAndroidProject),
    check('Android bundle', bundleForAndroid),
    check('what phones do without', checkLeftOutModules),
    check('browser bundle', () => bundle('web', PAGE_FOLDER)),
    check('page of the photo journeys', bundleMediaLab),
  ]);
  process.env.MEDIA_LAB = 'built';
  if (!failed.includes('browser bundle')) {
    console.log('… journeys: they take most of the time');
    await check('journeys', () => jest('journeys', tellFiles));
  }

  console.log(`\n${tests.passed} passed, ${tests.failed} failed`);
  if (failed.length > 0) end(`Not in order: ${failed.join(', ')}.`);
}

async function check(name: string, run: () => Promise<CommandResult>): Promise<void> {
  const startedAt = Date.now();
  const { ok, output } = await run();
  console.log(`${ok ? '✓' : '✗'} ${name} (${((Date.now() - startedAt) / 1000).toFixed(1)} s)`);
  if (ok) return;
  failed.push(name);
  console.log(output);
}

/** Tells each file of tests that has ended. */
function tellFiles(output: string): void {
  for (const [line] of output.matchAll(/^(?:PASS|FAIL) .+$/gm)) console.log(`  ${line}`);
}

async function jest(project: string, onOutput?: (text: string) => void): Promise<CommandResult> {
  const report = join(ROOT, 'output', `${project}.json`);
  // A run that dies early writes no report; the last run's must not be counted for it.
  await rm(report, { force: true });
  const result = await runTool('jest', ['--selectProjects', project, '--json', '--outputFile', report], {
    onOutput,
  });
  const counts = JSON.parse(await readFile(report, 'utf8').catch(() => '{}'));
  tests.passed += counts.numPassedTests ?? 0;
  tests.failed += counts.numFailedTests ?? 0;
  return result;
}

const BYTECODE_LIMIT = 7_600_000;

/** The phone runs bytecode: a bundle in which the compiler left plain text would start slowly. */
async function bundleForAndroid(): Promise<CommandResult> {
  const folder = join(ROOT, 'output', 'android');
  const result = await bundle('android', folder);
  if (!result.ok) return result;
  const files = await readdir(folder, { recursive: true });
  const compiled = files.find((file) => file.endsWith('.hbc'));
  if (!compiled) return { ok: false, output: 'The Android bundle holds no Hermes bytecode.' };
  const { size } = await stat(join(folder, compiled));
  const isSmall = size < BYTECODE_LIMIT;
  return isSmall ? result : { ok: false, output: `${size} bytes of bytecode are too much for a cheap phone.` };
}

function end(message: string): void {
  console.error(message);
  process.exitCode = 1;
}

void main();
