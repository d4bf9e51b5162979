import type { MentionEntityType } from "./records";
import { mentionEntityLabel } from "./text";

/** Who or what a mention means, as the conversation knows it now. */
export interface MentionIdentity {
  entityType: MentionEntityType;
  id: string;
  /** The name; the general word for its kind when nobody knows it. */
  label: string;
  isResolved: boolean;
  /** Where the name was found. */
  resolution:
    | "thread"
    | "stream"
    | "team"
    | "threads_list"
    | "digital"
    | "agents"
    | "documents"
    | "contacts"
    | "relations"
    | "missing";
}

export interface MentionResolver {
  resolveMention(entityType: MentionEntityType, id: string): MentionIdentity;
}

/** What a resolver answers for what no list of the conversation holds. Everyone is always known. */
export function unlistedMention(entityType: MentionEntityType, id: string): MentionIdentity {
  const isResolved = entityType === "all";
  return {
    entityType,
    id,
    label: mentionEntityLabel(entityType),
    isResolved,
    resolution: isResolved ? "thread" : "missing",
  };
}
