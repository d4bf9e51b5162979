const repicked = new Map<string, File[]>();

/** A page that was reloaded has no files any more: the user picks them again, and the retry takes them from here. */
export function rememberRepickedLargeFile(clientId: string, files: readonly File[]): void {
  repicked.set(clientId, [...files]);
}

export function takeRepickedLargeFiles(clientId: string): File[] | null {
  const files = repicked.get(clientId) ?? null;
  repicked.delete(clientId);
  return files;
}
