import type { MentionNameResolver } from "@/entities/messages/plainText";
import { collectDigitalUserNames } from "./membersStore";
import type { TeamOverviewSnapshot } from "./records";

/** Whom the texts of a workspace mention, people by their own id or by the member's. */
export function overviewMentionLookup(overview: TeamOverviewSnapshot | undefined): MentionNameResolver {
  return (entityType, id) => {
    if (!overview || (entityType !== "user" && entityType !== "agent")) return null;
    const key = id.toLowerCase();
    const member =
      entityType === "user" ? overview.users.find(({ id, uuid }) => uuid === key || id === key) : undefined;
    return member?.name ?? collectDigitalUserNames(overview).get(key);
  };
}
