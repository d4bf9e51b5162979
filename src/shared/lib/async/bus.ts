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
