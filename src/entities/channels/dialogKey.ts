import { outsideDialogKey } from "@/shared/lib/addresses/bridgeDialogs";

/** Names a chat of a channel everywhere in the client, also as the id of its thread. Paths take the ids as they came. */
export const channelDialogKey = (channelId: string, chatId: string): string =>
  outsideDialogKey(`channel-${channelId}`, chatId);
