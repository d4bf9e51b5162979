/**
 * For the `finalFocus` of a popup, which the kit obeys blindly: what was chosen in it may have sent the focus on
 * already, and must not lose it again.
 */
export function isFocusElsewhere(): boolean {
  const focused = document.activeElement;
  return focused !== null && focused !== document.body && !focused.closest("[data-closed]");
}
