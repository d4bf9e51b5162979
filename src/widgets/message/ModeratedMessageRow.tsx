import { EyeOff } from "lucide-react";
import type { ReactNode } from "react";
import { useStore } from "zustand";
import { selectTeamMember, teamMembersStore } from "@/entities/team-overview/membersStore";
import { useViewerUuid } from "@/entities/users/viewerStore";
import { useUserBlockStatus } from "@/features/block-user/useUserBlockStatus";
import {
  revealMessage,
  useIsMessageReported,
  useIsMessageRevealed,
} from "@/features/message-actions/reportedMessagesStore";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { keepFocus, messageStopProps } from "./keepFocus";

interface ModeratedMessageRowProps {
  messageId: string;
  /** Null for bots. */
  authorUserId: string | null;
  hidesBlockedAuthors: boolean;
  children: ReactNode;
}

/** Puts a notice in place of a message that the viewer complained about, or whose author he blocked. */
export function ModeratedMessageRow({
  messageId,
  authorUserId,
  hidesBlockedAuthors,
  children,
}: ModeratedMessageRowProps) {
  const { t } = useI18n();
  const viewerUuid = useViewerUuid();
  const isReported = useIsMessageReported(messageId);
  const isRevealed = useIsMessageRevealed(messageId);
  const authorUuid = useStore(teamMembersStore, (state) => selectTeamMember(state, authorUserId)?.uuid);
  const isOwn = viewerUuid !== null && [authorUserId, authorUuid].includes(viewerUuid);
  const { isBlocked } = useUserBlockStatus(hidesBlockedAuthors && !isOwn ? authorUserId : null);
  if (isOwn || isRevealed || !(isReported || isBlocked)) return children;
  return (
    // Jumps must find the place all the same.
    <div id={`msg-${messageId}`} className="flex justify-center">
      <span className="flex max-w-[90%] items-center gap-2 rounded-xl bg-accent py-1 pr-1 pl-3 text-muted-foreground text-xs">
        <EyeOff aria-hidden className="size-3.5" />
        <span className="line-clamp-2">
          {isReported
            ? t("Сообщение скрыто: вы на него пожаловались")
            : t("Сообщение скрыто: вы заблокировали автора")}
        </span>
        <button
          type="button"
          className="relative h-6 shrink-0 rounded-full px-2 font-medium text-primary outline-none after:absolute after:-inset-2 hover:bg-accent focus-visible:focus-ring"
          {...messageStopProps(messageId)}
          onFocus={(event) => keepFocus(event, messageId)}
          onClick={() => revealMessage(messageId)}
        >
          {t("Показать")}
        </button>
      </span>
    </div>
  );
}
