const lastInTurn = new Map<string | object, Promise<unknown>>();

/** Starts the work when all earlier work of the same key has ended, well or badly. What the work changes can be the key. */
export function inTurn<Result>(key: string | object, work: () => Promise<Result>): Promise<Result> {
  const turn = (lastInTurn.get(key) ?? Promise.resolve()).then(work);
  const settled = turn
    .catch(() => {})
    .then(() => {
      if (lastInTurn.get(key) === settled) lastInTurn.delete(key);
    });
  lastInTurn.set(key, settled);
  return turn;
}

/** Waits for all work begun so far whose key starts like this. */
export async function allTurnsEnded(keyPrefix: string): Promise<void> {
  const isMeant = (key: string | object) => typeof key === 'string' && key.startsWith(keyPrefix);
  await Promise.all([...lastInTurn].map(([key, settled]) => isMeant(key) && settled));
}
