import { useCallback } from "react";
import type { ThreadMessage } from "@/entities/messages/records";
import { useBlockedPeople } from "@/features/block-user/useBlockedPeople";
import { useReportedIds, useRevealedIds } from "@/features/message-actions/reportedMessagesStore";
import { useMessageSelectionStore } from "@/features/message-selection/store";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { useSame } from "@/shared/lib/react/useSame";
import type { MemberId } from "@/shared/lib/wire/ids";
import { normalizeWireId } from "@/shared/lib/wire/wireId";
import { type People, usePeople } from "./people";

/** Why the viewer doesn't want to see what somebody else wrote; null when they do. */
type FindObjection = (
  message: Pick<ThreadMessage, "id" | "authorId" | "authorDigitalUserId">,
) => "reported" | "blocked" | null;

/** What is the same for all messages of a conversation: it asks the stores once, in place of each row. */
export interface MessageSurroundings {
  isMobile: boolean;
  /** Some of the messages are being chosen. */
  isSelecting: boolean;
  people: People;
  findObjection: FindObjection;
}

interface Conversation {
  threadId: string;
  /** The viewer, as the authors are named. */
  viewerId: MemberId | null;
  hidesBlockedAuthors: boolean;
}

/** The same object until something of it changes, which draws all rows anew. */
export function useMessageSurroundings({
  threadId,
  viewerId,
  hidesBlockedAuthors,
}: Conversation): MessageSurroundings {
  const people = usePeople(viewerId);
  const reported = useReportedIds();
  const revealed = useRevealedIds();
  const blocked = useBlockedPeople();
  const findObjection = useCallback<FindObjection>(
    ({ id, authorId, authorDigitalUserId }) => {
      // The letter case of a message's id counts elsewhere, but not in the stored list.
      const storedId = normalizeWireId(id) ?? "";
      if (revealed.has(storedId) || people.isViewer(authorId)) return null;
      if (reported.includes(storedId)) return "reported";
      return hidesBlockedAuthors && !authorDigitalUserId && blocked.has(authorId) ? "blocked" : null;
    },
    [people, reported, revealed, blocked, hidesBlockedAuthors],
  );
  return useSame<MessageSurroundings>({
    isMobile: useIsMobileLayout(),
    isSelecting: useMessageSelectionStore(({ selectionScope }) => selectionScope?.threadId === threadId),
    people,
    findObjection,
  });
}
