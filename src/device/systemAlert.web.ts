/*
 * Draws alerts as modal `dialog` elements and keeps no record besides the document: an alert
 * counts as open while its element is in the page, even when it is covered. Buttons, Escape, a
 * click on the backdrop and a newer alert all end in the same `close`, which removes the element
 * before it runs the callback.
 */
import type { AlertButton, AlertRequest } from './alertTypes';

const STYLE_ID = 'phone-alert-style';

const CSS = `
.phone-alert { border: 0; padding: 24px 24px 12px; border-radius: 24px; width: min(328px, calc(100vw - 48px));
  box-sizing: border-box; font: 15px/1.45 DMSans_400Regular, Roboto, system-ui, sans-serif;
  color: light-dark(#4a3a4a, #c8b8c8); background: light-dark(#ffffff, #1c1628);
  box-shadow: 0 12px 48px rgba(20, 8, 14, .28); }
.phone-alert::backdrop { background: rgba(20, 8, 14, .45); }
.phone-alert h2 { margin: 0 0 10px; font-size: 20px; line-height: 1.3; font-weight: 600; color: light-dark(#1a0f1a, #f8f6f8); }
.phone-alert p { margin: 0; white-space: pre-line; overflow-wrap: anywhere; }
.phone-alert div { display: flex; flex-wrap: wrap; justify-content: flex-end; gap: 4px; margin: 20px -12px 0; }
.phone-alert button { border: 0; background: none; min-height: 48px; padding: 0 14px; border-radius: 24px;
  font: 600 15px DMSans_700Bold, Roboto, system-ui, sans-serif; color: light-dark(#7a4a7a, #c98ac9); cursor: pointer; }
.phone-alert button:hover, .phone-alert button:focus-visible { background: rgba(154, 87, 154, .12); outline: 0; }
.phone-alert button[data-style=destructive] { color: light-dark(#b3261e, #ffb4ab); }
`;

const findOpen = () => document.querySelector<HTMLDialogElement>('.phone-alert');

export const isAlertOpen = (): boolean => findOpen() !== null;

/** A browser's dialog lies over everything else. */
export function coverSystemAlerts(covered: boolean): void {
  const dialog = findOpen();
  // The element stays in the page, so `isAlertOpen` remains true and `showModal` can bring the
  // same alert back on top.
  if (covered) dialog?.close();
  else if (!dialog?.open) dialog?.showModal();
}

/** Closes the open one, as a phone does when a newer one comes. */
let dismissOpen = () => {};

/** The browser draws what the phone's system would. */
export function showSystemAlert({ title, message, buttons, cancelable = false, onDismiss }: AlertRequest): void {
  if (!document.getElementById(STYLE_ID)) {
    const style = document.createElement('style');
    style.id = STYLE_ID;
    style.textContent = CSS;
    document.head.append(style);
  }

  const dialog = document.createElement('dialog');
  dialog.className = 'phone-alert';
  dialog.setAttribute('role', 'alertdialog');
  dialog.setAttribute('aria-label', title);
  const heading = document.createElement('h2');
  heading.textContent = title;
  dialog.append(heading);
  if (message) {
    const text = document.createElement('p');
    text.textContent = message;
    dialog.append(text);
  }

  const close = (then?: () => void) => {
    // An alert ends once: after that its element is out of the page, and a late `dismissOlder` or
    // second click runs no callback.
    if (!dialog.isConnected) return;
    dialog.close();
    dialog.remove();
    then?.();
  };
  // Kept before the next line replaces it and called last, so the older alert's `onDismiss` runs
  // with the new one already in the page.
  const dismissOlder = dismissOpen;
  dismissOpen = () => close(onDismiss);
  const row = document.createElement('div');
  // A missing or empty list gives a lone OK, which closes the alert without calling `onDismiss`.
  for (const button of buttons?.length ? buttons : [{ text: 'OK' } satisfies AlertButton]) {
    const element = document.createElement('button');
    element.textContent = button.text;
    element.dataset.style = button.style ?? 'default';
    element.onclick = () => close(button.onPress);
    row.append(element);
  }
  dialog.append(row);

  dialog.oncancel = (event) => {
    // The browser's own closing would leave the element in the page, and `isAlertOpen` would stay
    // true.
    event.preventDefault();
    if (cancelable) close(onDismiss);
  };
  dialog.onclick = ({ target }) => {
    // A click on the backdrop has the dialog itself as its target; one on a button or the text has
    // that element.
    if (cancelable && target === dialog) close(onDismiss);
  };
  // An Escape meant for the alert doesn't close the sheet below it as well.
  dialog.onkeydown = (event) => event.stopPropagation();
  dialog.onkeyup = (event) => event.stopPropagation();
  document.body.append(dialog);
  dialog.showModal();
  dismissOlder();
}
