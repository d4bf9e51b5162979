export type Debounced<Args extends unknown[]> = ((...args: Args) => void) & { cancel(): void };

export function debounceWithCancel<Args extends unknown[]>(
  run: (...args: Args) => void,
  delayMs: number,
): Debounced<Args> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const debounced = (...args: Args) => {
    clearTimeout(timer);
    timer = setTimeout(() => run(...args), delayMs);
  };
  return Object.assign(debounced, { cancel: () => clearTimeout(timer) });
}
