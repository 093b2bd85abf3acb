import { type HapticKind, playHaptic } from '../device/haptics';

async function play(kind: HapticKind): Promise<void> {
  try {
    await playHaptic(kind);
  } catch {
    // A phone without a motor is no reason to say anything.
  }
}

export const haptic = {
  soft: (): void => void play('light'),
  tap: (): void => void play('medium'),
  select: (): void => void play('selection'),
  success: (): void => void play('success'),
  warning: (): void => void play('warning'),
  error: (): void => void play('error'),
};
