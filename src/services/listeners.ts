/** Whoever wants to hear of one kind of news, in any part of the app. */
export interface Listeners<News extends unknown[]> {
  /** Gives the function that ends it. */
  add(listener: (...news: News) => void): () => void;
  /** Every listener has been called when this returns. */
  tell(...news: News): void;
}

export function createListeners<News extends unknown[]>(): Listeners<News> {
  const listeners = new Set<(...news: News) => void>();
  return {
    add(listener) {
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },
    tell(...news) {
      for (const listener of [...listeners]) {
        // An earlier one may have ended it.
        if (!listeners.has(listener)) continue;
        try {
          listener(...news);
        } catch (error) {
          // One listener's fault must not keep the news from the others.
          console.warn('[news] a listener failed', error);
        }
      }
    },
  };
}
