import { useContext } from "react";
import { type MentionIdentity, unlistedMention } from "@/entities/messages/mentionIdentity";
import { parseMentionToken } from "@/entities/messages/text";
import { homeOfDocument } from "./homeOfDocument";
import { MentionChip } from "./MentionChip";
import { MarkdownContext, type MarkdownSurroundings } from "./markdownContext";
import { ReferenceChip } from "./ReferenceChip";

/** Draws a token under the name that it has now. */
export function Mention({ token }: { token: string }) {
  const surroundings = useContext(MarkdownContext);
  const mention = parseMentionToken(token);
  if (!mention) return token;

  const { entityType, id } = mention;
  let identity =
    surroundings.mentionResolver?.resolveMention(entityType, id) ?? unlistedMention(entityType, id);
  const documentName = surroundings.documentNameById?.get(id);
  if (entityType === "document" && !identity.isResolved && documentName) {
    identity = { ...identity, label: documentName, isResolved: true, resolution: "documents" };
  }
  const isReference =
    entityType === "document" ||
    entityType === "contact" ||
    entityType === "thread" ||
    entityType === "channel-thread";
  return isReference ? (
    <ReferenceChip identity={identity} onOpen={openerOf(identity, surroundings)} />
  ) : (
    <MentionChip identity={identity} />
  );
}

function openerOf(
  { entityType, id }: MentionIdentity,
  surroundings: MarkdownSurroundings,
): (() => void) | undefined {
  const { onOpenDocument, onOpenRelationThread, onOpenChannelRelationThread } = surroundings;
  if (entityType === "document" && onOpenDocument) {
    const home = homeOfDocument(id, surroundings);
    return home === null ? undefined : () => onOpenDocument(id, home);
  }
  if (entityType === "thread" && onOpenRelationThread) return () => onOpenRelationThread(id);
  const [, channelId, threadId] = (entityType === "channel-thread" && /^([^:]+):(.+)$/.exec(id)) || [];
  if (!channelId || !threadId || !onOpenChannelRelationThread) return undefined;
  return () => onOpenChannelRelationThread(channelId, threadId);
}
