import { useState } from 'react';
import { createSingleFlightGate } from '../services/singleFlightGate';

/** Runs one action at a time; a press meanwhile is dropped. */
export function useOneAtATime<Name>() {
  const [gate] = useState(createSingleFlightGate);
  const [running, setRunning] = useState<Name | null>(null);
  const run = (name: Name, action: () => Promise<void>): void => {
    if (!gate.tryStart()) return;
    setRunning(() => name);
    void action().finally(() => {
      gate.finish();
      setRunning(null);
    });
  };
  return { running, run };
}
