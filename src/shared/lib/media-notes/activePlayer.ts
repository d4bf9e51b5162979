let active: { id: string; stop: () => void } | null = null;

/** Only one thing is heard at a time: whoever begins to play stops the one before. */
export function registerActivePlayer(id: string, stop: () => void): void {
  if (active && active.id !== id) active.stop();
  active = { id, stop };
}

export function releaseActivePlayer(id: string): void {
  if (active?.id === id) active = null;
}
