/** A UUID. Pages from plain http addresses have no `randomUUID`; there it is the prefix, the time and chance. */
export const randomId = (prefix: string): string =>
  globalThis.crypto?.randomUUID?.() ?? `${prefix}-${Date.now()}-${Math.random().toString(36).slice(2)}`;
