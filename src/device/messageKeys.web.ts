import type { KeyboardEvent } from 'react';

const LIST = '[data-testid="messages"]';
const MESSAGE = '[data-testid="message"]';

const messagesOf = (list: Element | null | undefined): HTMLElement[] => [
  ...(list?.querySelectorAll<HTMLElement>(MESSAGE) ?? []),
];

/** A conversation is one stop of the Tab key: the message that has the focus, or the newest. */
function passOthers(): void {
  const passed = [...document.querySelectorAll(LIST)].flatMap((list) => {
    const messages = messagesOf(list);
    const stop = messages.find((message) => message.contains(document.activeElement)) ?? messages[0];
    return messages.filter((message) => message !== stop && !message.inert);
  });
  for (const message of passed) message.inert = true;
  // The browser moves the focus as soon as the key has been heard.
  setTimeout(() => {
    for (const message of passed) message.inert = false;
  });
}

// Before anything else hears the key: a text field keeps it to itself.
globalThis.document?.addEventListener(
  'keydown',
  ({ key }) => {
    if (key === 'Tab') passOthers();
  },
  { capture: true },
);

/** Enter opens a message's options, and the arrows lead to the messages above and below. */
export const messageKeys = (openOptions: () => void): object => ({
  onKeyDown(event: KeyboardEvent<HTMLElement>) {
    const { key, target, currentTarget } = event;
    // A button inside the message has the key for itself.
    if (key === 'Enter' && target === currentTarget && !event.repeat) openOptions();
    if (key !== 'ArrowUp' && key !== 'ArrowDown') return;
    event.preventDefault();
    const messages = messagesOf(currentTarget.closest(LIST)).filter(({ tabIndex }) => tabIndex === 0);
    // The newest comes first.
    messages[messages.indexOf(currentTarget) + (key === 'ArrowUp' ? 1 : -1)]?.focus();
  },
});
