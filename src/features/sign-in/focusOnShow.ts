/** As a ref: the step that has just appeared takes the keyboard. */
export function focusOnShow(field: HTMLElement | null): void {
  field?.focus();
}
