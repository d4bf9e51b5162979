import { useQuery } from "@tanstack/react-query";
import { useBridgeDialogs } from "@/entities/bridges/queries";
import type { BridgeDialog } from "@/entities/bridges/records";
import { getRelatableChats } from "@/entities/relations/api";
import { formatListTimestamp } from "@/shared/lib/format/dates";

/** What stands in a channel or a bridge, once one of them is chosen. */
export function useRelatableChats(teamId: string, kind: "channel" | "bridge", id: string | null) {
  const dialogs = useBridgeDialogs(kind === "bridge" ? id : null);
  const chats = useQuery({
    queryKey: ["channel-chats", teamId, id, "relation-picker"],
    queryFn: ({ signal }) => getRelatableChats(teamId, id ?? "", { signal }),
    enabled: Boolean(teamId && id) && kind === "channel",
  });
  if (kind === "channel") return { items: chats.data, isLoading: chats.isFetching };
  return { items: dialogs.data?.map(toItem), isLoading: dialogs.isLoading };
}

/** Many letters come from the same sender. */
const toItem = ({ id, title, mail, last }: BridgeDialog) => ({
  id,
  name: title,
  note:
    mail &&
    [mail.subject !== title && mail.subject, formatListTimestamp(last?.at)].filter(Boolean).join(" · "),
});
