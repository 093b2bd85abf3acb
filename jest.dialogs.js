// The tests' browser knows dialogs but can't show them; the app's alerts are such dialogs.
const dialog = globalThis.HTMLDialogElement?.prototype;
if (dialog) {
  dialog.showModal ??= () => {};
  dialog.close ??= () => {};
}
