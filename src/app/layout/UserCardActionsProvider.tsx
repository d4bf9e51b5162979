import { useQueryClient } from "@tanstack/react-query";
import { type ReactNode, useMemo } from "react";
import { type UserCardActions, UserCardActionsContext } from "@/features/user-card/userCardActions";
import { translate } from "@/shared/lib/i18n/translate";
import { loadAfterStart } from "@/shared/lib/react/afterStart";
import { appToast } from "@/shared/lib/toast";

const chats = loadAfterStart(() => import("@/features/new-chat/openPersonalChat"));

/** What the cards of people offer on every page. */
export function UserCardActionsProvider({ children }: { children: ReactNode }) {
  const client = useQueryClient();
  const actions = useMemo<UserCardActions>(
    () => ({
      openChat: (userId, _name, quote) =>
        chats.load().then(
          ({ openPersonalChat }) => openPersonalChat(client, userId, quote),
          () => appToast.error(translate("Не удалось открыть чат")),
        ),
    }),
    [client],
  );
  return <UserCardActionsContext value={actions}>{children}</UserCardActionsContext>;
}
