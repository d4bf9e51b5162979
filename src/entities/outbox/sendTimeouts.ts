const timers = new Map<string, ReturnType<typeof setTimeout>>();

/** One for each message; a new one takes the place of the old. */
export function startSendTimeout(clientId: string, ms: number, onExpiry: () => void): void {
  clearSendTimeout(clientId);
  const timer = setTimeout(() => {
    timers.delete(clientId);
    onExpiry();
  }, ms);
  timers.set(clientId, timer);
}

export function clearSendTimeout(clientId: string): void {
  clearTimeout(timers.get(clientId));
  timers.delete(clientId);
}
