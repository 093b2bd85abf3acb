import { DEFAULT_SERVICE_ORIGIN } from './defaultServiceOrigin';
import { steering, steerPhone } from './steering';

const CSS = `
.phone-browser { box-sizing: border-box; width: 100vw; height: 100dvh; max-width: none; max-height: none; margin: 0;
  padding: 0; border: 0; background: #fff; color-scheme: light; }
.phone-browser[open] { display: flex; flex-direction: column; }
.phone-browser header { display: flex; align-items: center; gap: 8px; min-height: 56px; font: 15px system-ui, sans-serif;
  color: #333; background: #eee; }
.phone-browser button { width: 48px; height: 48px; border: 0; font-size: 20px; background: none; }
.phone-browser iframe { flex: 1; border: 0; }
`;

/**
 * As on the phone, the app is in the background behind it. The local service plays the payment gateway, whose host
 * exists nowhere.
 */
export async function openInAppBrowser(url: string): Promise<void> {
  if (steering.failures.inAppBrowser) throw new Error('No app can open this page.');
  const { host, pathname } = new URL(url);
  const dialog = document.createElement('dialog');
  dialog.className = 'phone-browser';
  dialog.setAttribute('aria-label', 'Browser');
  const style = document.createElement('style');
  style.textContent = CSS;
  const bar = document.createElement('header');
  const close = document.createElement('button');
  close.textContent = '✕';
  close.setAttribute('aria-label', 'Close browser');
  close.onclick = () => dialog.close();
  bar.append(close, host);
  const frame = document.createElement('iframe');
  frame.title = host;
  frame.src = `${DEFAULT_SERVICE_ORIGIN}/gateway${pathname}`;
  dialog.append(style, bar, frame);
  document.body.append(dialog);

  steerPhone('appState', 'background');
  await new Promise<void>((resolve) => {
    dialog.onclose = () => resolve();
    // An Escape meant for the browser is no press of the phone's back button as well.
    dialog.onkeydown = (event) => event.stopPropagation();
    dialog.showModal();
  });
  dialog.remove();
  steerPhone('appState', 'active');
}
