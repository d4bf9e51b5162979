type LocalFile = Pick<File, "name" | "size" | "lastModified">;

/** Some systems don't tell when a file was changed. */
export function isSameLocalFile(a: LocalFile, b: LocalFile): boolean {
  const isSameTime = !a.lastModified || !b.lastModified || a.lastModified === b.lastModified;
  return a.name === b.name && a.size === b.size && isSameTime;
}
