import { useEffect, useState } from 'react';

/** What runs from when the prompt is there until it goes; null in its first render. It starts anew with another account. */
export function useRunning<Engine extends { stop(): void }>(start: () => Engine): Engine | null {
  const [running, setRunning] = useState<Engine | null>(null);
  useEffect(() => {
    const engine = start();
    setRunning(engine);
    return () => engine.stop();
  }, [start]);
  return running;
}
