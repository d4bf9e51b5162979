/** The colour of a stream, by its id: a new name does not change it. */
export function ownerTone(id: string): string {
  let hash = 0;
  for (const letter of id) hash = ((letter.codePointAt(0) ?? 0) + Math.imul(hash, 31)) | 0;
  const hue = (Math.abs(hash) * 137_508) % 360_000;
  return `hsl(${(hue / 1000).toFixed(1)} 48.1% 48.6%)`;
}
