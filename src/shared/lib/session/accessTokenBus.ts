const handlers = new Set<(token: string) => void>();

/** Hears every access token that this tab gets. */
export function subscribeAccessToken(handler: (token: string) => void): () => void {
  handlers.add(handler);
  return () => handlers.delete(handler);
}

export function publishAccessToken(token: string): void {
  for (const handler of [...handlers]) {
    try {
      handler(token);
    } catch (error) {
      console.error("[access-token-bus] handler threw", error);
    }
  }
}
