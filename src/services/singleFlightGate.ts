/** Lets a screen run one action at a time. */
export interface SingleFlightGate {
  /** False while an earlier action runs. */
  tryStart(): boolean;
  finish(): void;
  isActive(): boolean;
}

export function createSingleFlightGate(): SingleFlightGate {
  let active = false;
  return {
    tryStart() {
      if (active) return false;
      active = true;
      return true;
    },
    finish() {
      active = false;
    },
    isActive: () => active,
  };
}
