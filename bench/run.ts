import { buildLab, openLab } from '../e2e/lab';
import { closeBrowser, onPhone } from '../e2e/phone';

/**
 * Runs a measurement of this folder on the phone's stores, without the app: `npx tsx bench/run.ts stores`, or `chat`.
 * Such a measurement leaves its `run`, which prints the figures.
 */
async function main([name = 'stores']: readonly string[]): Promise<void> {
  const script = await buildLab(`../bench/${name}`);
  await onPhone('empty', async ({ page, standin }) => {
    await openLab(page, standin.origin, script);
    page.on('console', (message) => console.log(message.text()));
    await page.evaluate('run()');
  });
  await closeBrowser();
}

void main(process.argv.slice(2));
