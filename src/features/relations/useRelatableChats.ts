import { getRelatableChats } from "@/entities/relations/api";
import { useTypedQuery } from "@/shared/lib/query/useTypedQuery";

const KINDS = { channel: "channel-chats", bridge: "bridge-topics" };

/** What stands in a channel or a bridge, once one of them is chosen. */
export function useRelatableChats(teamId: string, kind: keyof typeof KINDS, id: string | null) {
  return useTypedQuery(KINDS[kind], {
    queryKey: [KINDS[kind], teamId, id, "relation-picker"],
    queryFn: ({ signal }) => getRelatableChats(teamId, { kind, id: id ?? "" }, { signal }),
    enabled: Boolean(teamId && id),
  });
}
