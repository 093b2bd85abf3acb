import { steerPhone } from './steering';

/** Asks for files on the person's own disk; none when the dialog was closed. The phone's picker covers the app meanwhile. */
export async function pickBrowserFiles({ accept, multiple }: { accept: string; multiple: boolean }): Promise<File[]> {
  const input = document.createElement('input');
  input.type = 'file';
  input.accept = accept;
  input.multiple = multiple;
  steerPhone('appState', 'background');
  await new Promise<void>((resolve) => {
    input.onchange = () => resolve();
    input.oncancel = () => resolve();
    input.click();
  });
  steerPhone('appState', 'active');
  return [...(input.files ?? [])];
}
