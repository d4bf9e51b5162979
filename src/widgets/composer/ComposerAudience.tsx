import { useEffect, useEffectEvent, useMemo, useRef } from "react";
import { useComposerContext, useThreadActions } from "@/features/conversation/threadContexts";
import { useAllAudienceStore } from "@/features/send-message/audienceStore";
import { normalizeWireId } from "@/shared/lib/wire/wireId";
import { AudienceSwitch } from "./AudienceSwitch";

interface ComposerAudienceProps {
  threadId: string | number;
  teamName: string;
  guestIds: ReadonlySet<string>;
  isForAll: boolean;
}

/** Chooses by itself to write to everybody when a guest is addressed, who would see nothing otherwise. */
export function ComposerAudience({ threadId, teamName, guestIds, isForAll }: ComposerAudienceProps) {
  const { replyToId, mentionEntities } = useComposerContext();
  const { readMessages } = useThreadActions();
  const { setAll } = useAllAudienceStore.getState();

  const includeAuthor = useEffectEvent((messageId: string) => {
    const author = readMessages().find(({ id }) => id === messageId)?.author.id;
    if (guestIds.has(normalizeWireId(author) ?? "")) setAll(threadId, true, true);
  });
  useEffect(() => {
    if (replyToId) includeAuthor(replyToId);
  }, [replyToId]);

  const mentionedGuests = useMemo(
    () =>
      mentionEntities
        .filter(({ entityType }) => entityType === "user")
        .map(({ id }) => normalizeWireId(id) ?? "")
        .filter((id) => guestIds.has(id)),
    [mentionEntities, guestIds],
  );
  const known = useRef(mentionedGuests);
  useEffect(() => {
    if (mentionedGuests.some((id) => !known.current.includes(id))) setAll(threadId, true, true);
    known.current = mentionedGuests;
  }, [mentionedGuests, threadId, setAll]);

  return (
    <div className="mx-3 flex pb-0.5 md:mx-6">
      <AudienceSwitch teamName={teamName} isAll={isForAll} onToggle={() => setAll(threadId, !isForAll)} />
    </div>
  );
}
