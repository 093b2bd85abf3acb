/**
 * Sets which side of `light-dark()` the page's colours take; "system" leaves it to the device.
 */
export function setSystemLook(mode: 'light' | 'dark' | 'system'): void {
  document.documentElement.style.colorScheme = mode === 'system' ? 'light dark' : mode;
}
