import { useEffect, useEffectEvent, useMemo, useRef } from "react";
import { useComposerContext, useThreadActions } from "@/features/conversation/threadContexts";
import { useAllAudienceStore } from "@/features/send-message/audienceStore";
import { registerResetStep } from "@/shared/lib/session/resetSteps";
import { normalizeWireId } from "@/shared/lib/wire/wireId";
import { AudienceSwitch } from "./AudienceSwitch";

interface ComposerAudienceProps {
  threadId: string | number;
  teamName: string;
  guestIds: ReadonlySet<string>;
  isForAll: boolean;
}

/** What each chat answers. The same answer, shown again after an edit or another chat, is no new choice. */
const answered = new Map<string | number, string | null>();
registerResetStep(() => answered.clear());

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
    if (replyToId && replyToId !== answered.get(threadId)) includeAuthor(replyToId);
    answered.set(threadId, replyToId);
  }, [threadId, replyToId]);

  const mentionedGuests = useMemo(
    () =>
      mentionEntities
        .filter(({ entityType }) => entityType === "user")
        .map(({ id }) => normalizeWireId(id) ?? "")
        .filter((id) => guestIds.has(id)),
    [mentionEntities, guestIds],
  );
  const known = useRef({ threadId, mentionedGuests });
  useEffect(() => {
    const before = known.current;
    known.current = { threadId, mentionedGuests };
    const isNew = (id: string) => !before.mentionedGuests.includes(id);
    if (before.threadId === threadId && mentionedGuests.some(isNew)) setAll(threadId, true, true);
  }, [mentionedGuests, threadId, setAll]);

  return (
    <div className="mx-3 flex pb-0.5 md:mx-6">
      <AudienceSwitch teamName={teamName} isAll={isForAll} onToggle={() => setAll(threadId, !isForAll)} />
    </div>
  );
}
