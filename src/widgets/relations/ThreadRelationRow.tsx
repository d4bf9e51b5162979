import { useQuery } from "@tanstack/react-query";
import { getChannelThread } from "@/entities/channels/api";
import { useThreadData } from "@/features/conversation/threadData";
import type { RelationEntry } from "@/features/relations/relationEntry";
import { RelationRow } from "./RelationRow";
import { relationIcon, relationPrefix, relationSideLabel, relationTitle } from "./relationTexts";
import { useOpenRelation } from "./useOpenRelation";

interface ThreadRelationRowProps {
  relation: RelationEntry;
  isHidden: boolean;
  onToggleVisibility: () => void;
  onRemove?: () => void;
}

/** A relation of the open chat. */
export function ThreadRelationRow({ relation, ...actions }: ThreadRelationRowProps) {
  const title = useChannelChatTitle(relation) || relation.title;
  return (
    <RelationRow
      {...(relation.kind
        ? { subtitle: relationSideLabel(relation), hidesCopies: true }
        : { prefix: relationPrefix(relation) })}
      icon={relationIcon(relation)}
      title={relationTitle({ ...relation, title })}
      onNavigate={useOpenRelation()(relation)}
      {...actions}
    />
  );
}

/** A chat keeps the title that its relation had when it was made. */
function useChannelChatTitle({ id, channel, isOfBridge }: RelationEntry): string | undefined {
  const { teamId } = useThreadData(({ place }) => place);
  const channelId = channel?.id ?? "";
  return useQuery({
    queryKey: ["related-channel-chat", teamId, channelId, id],
    queryFn: async ({ signal }) => (await getChannelThread(teamId, channelId, id, { signal })).title,
    enabled: Boolean(channelId) && !isOfBridge,
  }).data;
}
