import type { RelationEntry } from "@/features/relations/relationEntry";
import type { RelationItem } from "@/features/text-input/useMentionSources";

/** The relations of a chat, as they can be mentioned in it. */
export function toRelationItems(relations: readonly RelationEntry[] | undefined): RelationItem[] | undefined {
  return relations?.map(({ id, title, channel }) =>
    channel
      ? { entityType: "channel-thread", id: `${channel.id}:${id}`, name: `${channel.name} / ${title}` }
      : { entityType: "thread", id, name: title },
  );
}
