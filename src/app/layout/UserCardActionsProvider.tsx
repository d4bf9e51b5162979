import { useQueryClient } from "@tanstack/react-query";
import { type ReactNode, useMemo } from "react";
import { openPersonalChat } from "@/features/new-chat/openPersonalChat";
import { type UserCardActions, UserCardActionsContext } from "@/features/user-card/userCardActions";

/** What the cards of people offer on every page. */
export function UserCardActionsProvider({ children }: { children: ReactNode }) {
  const client = useQueryClient();
  const actions = useMemo<UserCardActions>(
    () => ({ openChat: (userId, _name, quote) => openPersonalChat(client, userId, quote) }),
    [client],
  );
  return <UserCardActionsContext value={actions}>{children}</UserCardActionsContext>;
}
