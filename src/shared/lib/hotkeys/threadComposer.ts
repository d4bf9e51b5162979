/** Where one writes in the open conversation. */
export const findThreadComposer = (): HTMLTextAreaElement | null =>
  document.querySelector<HTMLTextAreaElement>("[data-thread-composer]");

/** A field that was made with a draft in it has its caret before the text, and the writing goes on behind it. */
export function focusToWrite(field: HTMLTextAreaElement | null, options?: FocusOptions): void {
  if (!field || field === document.activeElement) return;
  field.focus(options);
  if (field.selectionEnd === 0) field.setSelectionRange(field.value.length, field.value.length);
}
