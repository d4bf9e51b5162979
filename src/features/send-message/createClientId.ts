/** Pages from plain http addresses have no `randomUUID`. */
export const createClientId = (): string =>
  globalThis.crypto?.randomUUID?.() ??
  `msg-${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 12)}`;
