const running = new Map<string, Promise<unknown>>();

/** Everybody who asks under one key while the work runs gets the same result of it. */
export function sharedPromise<T>(key: string, start: () => Promise<T>): Promise<T> {
  const current = running.get(key);
  if (current) return current as Promise<T>;
  const promise = start();
  running.set(key, promise);
  const forget = () => {
    if (running.get(key) === promise) running.delete(key);
  };
  promise.then(forget, forget);
  return promise;
}

export function peekSharedPromise(key: string): Promise<unknown> | null {
  return running.get(key) ?? null;
}

export function dropSharedPromise(key: string): void {
  running.delete(key);
}
