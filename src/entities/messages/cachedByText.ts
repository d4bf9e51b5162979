/** Remembers what was made of the last texts, for what each drawing of a message asks again. */
export function cachedByText<T>(limit: number, read: (text: string) => T): (text: string) => T {
  const results = new Map<string, { value: T }>();
  return (text) => {
    const known = results.get(text);
    const result = known ?? { value: read(text) };
    results.delete(text);
    if (results.size >= limit) {
      const oldest = results.keys().next();
      if (!oldest.done) results.delete(oldest.value);
    }
    results.set(text, result);
    return result.value;
  };
}
