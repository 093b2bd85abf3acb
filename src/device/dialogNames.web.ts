let titles = 0;

/** A phone reads out what a sheet begins with; here, a dialog needs a name: that of its first heading. */
export function nameDialogs(): void {
  // A dialog takes the focus as soon as it is there, and again when its step changes.
  document.addEventListener('focusin', ({ target }) => {
    const dialog = target instanceof Element ? target.closest('[role="dialog"]') : null;
    const title = dialog?.querySelector('h1, h2, h3, [role="heading"]');
    if (!dialog || !title) return;
    if (!title.id) {
      titles += 1;
      title.id = `dialog-title-${titles}`;
    }
    dialog.setAttribute('aria-labelledby', title.id);
  });
}
