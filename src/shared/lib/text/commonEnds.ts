/** How many letters two versions of a text share at their beginning and, behind these, at their end. */
export function commonEnds(before: string, after: string, longestStart = Number.POSITIVE_INFINITY) {
  const shorter = Math.min(before.length, after.length);
  let start = 0;
  while (start < shorter && start < longestStart && before[start] === after[start]) start++;
  let end = 0;
  while (end < shorter - start && before.at(-1 - end) === after.at(-1 - end)) end++;
  return { start, end };
}
