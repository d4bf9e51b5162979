let remembered: HTMLElement | null = null;

/** Before a chat's window opens: the place that the keyboard comes back to. */
export function rememberFocusedElement(): void {
  remembered = document.activeElement instanceof HTMLElement ? document.activeElement : null;
}

export function restoreRememberedFocus(): void {
  const element = remembered;
  remembered = null;
  if (element?.isConnected) element.focus();
}
