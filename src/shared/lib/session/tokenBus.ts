/** A handler that throws does not keep the news from the others. */
export function createBus<T>(complaint: string) {
  const handlers = new Set<(news: T) => void>();
  return {
    subscribe(handler: (news: T) => void): () => void {
      handlers.add(handler);
      return () => {
        handlers.delete(handler);
      };
    },
    publish(news: T): void {
      for (const handler of [...handlers]) {
        try {
          handler(news);
        } catch (error) {
          console.error(complaint, error);
        }
      }
    },
  };
}

const accessTokens = createBus<string>("[access-token-bus] handler threw");
const teamTokens = createBus<readonly string[]>("[tokenBridge] Token refresh listener error:");

/** Hears each new access token of this tab; `tokenSync` tells what other tabs do. */
export const subscribeAccessToken = accessTokens.subscribe;
export const publishAccessToken = accessTokens.publish;

/** Hears the ids of the workspaces that got new tokens. */
export const subscribeTeamTokensRefreshed = teamTokens.subscribe;
export const notifyTeamTokensRefreshed = teamTokens.publish;
