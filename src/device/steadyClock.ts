import { requireOptionalNativeModule } from 'expo';

/**
 * Our own module, see modules/steady-clock: `performance.now` stops while the phone sleeps. Installs from before it
 * lack it.
 */
const steadyClock = requireOptionalNativeModule<{ now(): number }>('LivozaSteadyClock');

/** Milliseconds since a moment of the phone's own, which go on while it sleeps. Nobody can set them. */
export const getSteadyTime = (): number => steadyClock?.now() ?? Date.now();
