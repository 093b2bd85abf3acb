import type { GradientColors } from '../ui/PhotoPlaceholder';

/** What stands behind a first photo until it is there. */
const PHOTO_GRADIENTS = [
  ['#2C1810', '#4A2C2A'],
  ['#1A1A2E', '#16213E'],
  ['#2D1B2E', '#462639'],
  ['#1B2838', '#2C3E50'],
  ['#2E1F0F', '#5C3D1F'],
  ['#1C1C2E', '#3D2F5C'],
  ['#2C2416', '#4A3C28'],
  ['#1A2636', '#2B4562'],
  ['#321E1E', '#4A2D2D'],
  ['#1E2D24', '#2D4A38'],
] as const satisfies readonly GradientColors[];

/** The same person always has the same colours. */
export const photoGradientOf = (userId: number): GradientColors =>
  PHOTO_GRADIENTS[userId % PHOTO_GRADIENTS.length] ?? PHOTO_GRADIENTS[0];
