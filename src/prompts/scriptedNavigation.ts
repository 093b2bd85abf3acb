import type { PromptNavigation } from './quietTabTurn';

/** For tests: an app that shows one screen after another. */
export function fakeNavigation(first: string): PromptNavigation & { go(next: string): void } {
  let name = first;
  const listeners = new Set<() => void>();
  return {
    isReady: () => true,
    getCurrentRoute: () => ({ name }),
    addListener: (_type, listener) => {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    go(next) {
      name = next;
      for (const listener of [...listeners]) listener();
    },
  };
}
