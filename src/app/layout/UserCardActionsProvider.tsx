import { useQueryClient } from "@tanstack/react-query";
import { type ReactNode, useMemo } from "react";
import { openPersonalChat } from "@/features/new-chat/openPersonalChat";
import { type UserCardActions, UserCardActionsContext } from "@/features/user-card/userCardActions";
import { usesGlobalUsersDms } from "@/shared/config/contours";

/** What the cards of people offer on every page. */
export function UserCardActionsProvider({ children }: { children: ReactNode }) {
  const client = useQueryClient();
  const actions = useMemo<UserCardActions>(
    // Personal chats on a service of their own have no page to open.
    () =>
      usesGlobalUsersDms()
        ? {}
        : { openChat: (userId, _name, quote) => openPersonalChat(client, userId, quote) },
    [client],
  );
  return <UserCardActionsContext value={actions}>{children}</UserCardActionsContext>;
}
