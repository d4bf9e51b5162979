import type { TestWorld } from "./world.ts";

/** How many messages of a chat its reader Anna has not read, as the service counts. */
export async function countUnread({ service, place }: TestWorld, key: string): Promise<number | undefined> {
  const { chats } = (await service.control("GET", "/as/owner/client-api/")) as {
    chats: { id: string | number; unread_messages_count: number }[];
  };
  return chats.find(({ id }) => String(id) === place(key).id)?.unread_messages_count;
}
