/*
 * Logs the text, then opens the browser's share dialog if it has one.
 */
import { logToPhone } from './steering';

export function shareText(message: string): void {
  logToPhone(`share ${message}`);
  navigator.share?.({ text: message }).catch(() => {});
}
