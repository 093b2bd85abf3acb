import type { Page } from 'playwright-core';

/**
 * For `addInitScript`: counts what React draws, as its own tools do, and shows the properties of each drawn component to
 * `globalThis.onDrawn`. As text: a function would arrive with the compiler's helpers.
 */
export const WATCH_DRAWN = `
  globalThis.drawnCount = 0;
  const visit = (fiber) => {
    const before = fiber.alternate;
    if (typeof fiber.type !== 'string' && fiber.flags & 1) {
      drawnCount += 1;
      globalThis.onDrawn?.(fiber.memoizedProps ?? {});
    }
    if (before && before.child === fiber.child) return;
    for (let child = fiber.child; child; child = child.sibling) if (child !== child.alternate) visit(child);
  };
  globalThis.__REACT_DEVTOOLS_GLOBAL_HOOK__ = {
    supportsFiber: true, inject: () => 1, onCommitFiberUnmount() {}, onPostCommitFiberRoot() {},
    onCommitFiberRoot: (id, root) => visit(root.current),
  };`;

/** How many components an act draws, once the page has come to rest. */
export async function drawnBy(page: Page, act: () => Promise<void>): Promise<number> {
  await page.waitForTimeout(2500);
  await page.evaluate('drawnCount = 0');
  await act();
  return page.evaluate<number>('drawnCount');
}
