/** True when the text reached the clipboard. Never rejects: callers show their "copied" mark only then. */
export async function copyTextToClipboard(text: string): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text);
    return true;
  } catch {
    return false;
  }
}
