import type { TestWorld } from "./world.ts";

interface StoredMessage {
  text: string;
  client_marker_id?: string;
  updated_date?: number;
  replied_message_id?: string;
  attachments: { name: string }[];
}

/** What has been sent to a chat from browsers, or corrected there, as the service has it and in its order. */
export async function readWritten({ service, place }: TestWorld, key: string): Promise<string[]> {
  const path = `/as/owner/client-api/chats/${place(key).id}/messages`;
  const { messages } = (await service.control("GET", path)) as { messages: StoredMessage[] };
  return messages
    .filter(({ client_marker_id, updated_date }) => client_marker_id || updated_date)
    .toReversed()
    .map(({ text, replied_message_id, attachments }) =>
      [...(replied_message_id ? ["↩"] : []), text, ...attachments.map(({ name }) => `[${name}]`)].join(" "),
    );
}
