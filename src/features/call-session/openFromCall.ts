import type { QueryClient } from "@tanstack/react-query";
import { openPersonalChat } from "@/features/new-chat/openPersonalChat";
import type { MainOpenRequest } from "@/shared/lib/callWindow/messages";
import { requestAddressOpen } from "@/shared/lib/routes/appNavigationStore";

/** A call asks the app around it for a page, or for the chat with a person. */
export function openFromCall(client: QueryClient, { path, dmUserId }: MainOpenRequest): void {
  if (path) requestAddressOpen(path);
  else if (dmUserId) void openPersonalChat(client, dmUserId);
}
