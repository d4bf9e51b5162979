/** What was typed is saved when its field is left, and a field that vanishes is never left. */
export function leaveField(): void {
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
}
