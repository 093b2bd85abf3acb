const listeners = new Set<() => void>();

/** Calls back when an alert has gone and what it covered can be tapped again. */
export function subscribeToAlertEnd(listener: () => void): () => void {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}

export function tellAlertEnd(): void {
  for (const listener of listeners) listener();
}
