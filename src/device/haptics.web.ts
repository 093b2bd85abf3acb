export type HapticKind = 'selection' | 'light' | 'medium' | 'heavy' | 'success' | 'warning' | 'error';

export async function playHaptic(_kind: HapticKind): Promise<void> {}
