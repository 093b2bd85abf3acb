/** Whether the platform can run an animation without JavaScript. */
export const HAS_NATIVE_DRIVER = true;
