import type { PromptNavigation } from './quietTabTurn';

/** An app that shows one screen after another, for tests. */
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
