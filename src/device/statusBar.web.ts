import type { ComponentType } from 'react';

/** A browser has no bar of ours. */
export const StatusBar: ComponentType<{ style: 'light' | 'dark' }> = () => null;
