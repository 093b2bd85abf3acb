import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { transformAsync } from '@babel/core';
import { type CommandResult, ROOT, runCommand } from './bundle';

interface CompilerEvent {
  kind: string;
  fnLoc?: { start: { line: number } } | null;
  detail?: { reason?: string; options?: { reason?: string } };
}

/** The compiler passes over what it can't read, without a word; such a component then draws everything again. */
export async function checkCompiledComponents(): Promise<CommandResult> {
  const { output } = await runCommand('git', ['ls-files', '--cached', '--others', '--exclude-standard', 'src']);
  const sources = output.split('\n').filter((file) => /\.tsx?$/.test(file) && !/\.test\./.test(file));
  const problems = (await Promise.all(sources.map(findSkipped))).flat();
  return { ok: problems.length === 0, output: problems.join('\n') };
}

async function findSkipped(file: string): Promise<string[]> {
  const source = await readFile(join(ROOT, file), 'utf8').catch(() => '');
  // Only components and hooks are compiled.
  if (!/\buse[A-Z]|<[A-Z]/.test(source)) return [];
  const skipped: string[] = [];
  const logEvent = (_file: string, { kind, fnLoc, detail }: CompilerEvent) => {
    if (kind === 'CompileSuccess') return;
    skipped.push(`${file}:${fnLoc?.start.line ?? '?'} isn't compiled: ${detail?.reason ?? detail?.options?.reason}`);
  };
  await transformAsync(source, {
    filename: file,
    babelrc: false,
    configFile: false,
    code: false,
    parserOpts: { plugins: file.endsWith('x') ? ['typescript', 'jsx'] : ['typescript'] },
    plugins: [['babel-plugin-react-compiler', { logger: { logEvent } }]],
  });
  return skipped;
}
