import { Pin } from "lucide-react";
import { memo, useId } from "react";
import { Link } from "react-router";
import { callPresence } from "@/entities/calls/presence";
import { callKey, useCallStore } from "@/entities/calls/store";
import { useConversationRow } from "@/entities/conversations/rows";
import type { DirectoryUser, PersonalChat } from "@/entities/personal-chats/records";
import {
  PERSONAL_SPACE,
  personalConversationKey,
  personalThreadKey,
} from "@/entities/personal-chats/threadKey";
import { useViewerIn } from "@/entities/team-overview/viewerIn";
import { isPersonalChat } from "@/entities/threads/kinds";
import { usePersonalDeleteRequestStore } from "@/features/personal-conversation/requestStores";
import { getPublicOrigin } from "@/shared/config/publicOrigin";
import { copyWithToast } from "@/shared/lib/copyWithToast";
import { UNTITLED_TITLE, USER_FALLBACK_NAME } from "@/shared/lib/format/names";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { meChatPath } from "@/shared/lib/routes/paths";
import { ListTime } from "@/shared/ui/ListTime";
import { enterListedCall } from "@/widgets/lists/enterListedCall";
import { LineText } from "@/widgets/lists/LineText";
import { OutboxPendingBadge } from "@/widgets/lists/OutboxPendingBadge";
import { ThreadRow } from "@/widgets/lists/ThreadRow";
import { useDraftPreview } from "@/widgets/lists/useDraftPreview";
import { PersonalChatAvatar } from "./PersonalChatAvatar";

interface PersonalChatRowProps {
  chat: PersonalChat;
  isOpen: boolean;
  /** Everybody whom the viewer can write to, by id. */
  directory: ReadonlyMap<string, DirectoryUser>;
}

export const PersonalChatRow = memo(function PersonalChatRow({
  chat,
  isOpen,
  directory,
}: PersonalChatRowProps) {
  const { t } = useI18n();
  const detailsId = useId();
  const viewerId = useViewerIn(PERSONAL_SPACE);
  const { id } = chat;
  const threadId = personalThreadKey(id);
  const { last, activeAt, unread, mentions } = useConversationRow(personalConversationKey(id), (row) => row);
  const call = callPresence(
    useCallStore(({ calls }) => calls[callKey({ threadId })]),
    { teamId: PERSONAL_SPACE, viewerId },
  );
  // The composer of an open chat shows its draft itself.
  const draft = useDraftPreview(threadId, { enabled: !isOpen });
  const people = chat.users
    .filter((user) => user.id !== viewerId)
    .map((user) => ({ ...user, ...directory.get(user.id) }));
  const title = chat.title || t(isPersonalChat(chat) ? USER_FALLBACK_NAME : UNTITLED_TITLE);
  const path = meChatPath(id);

  const enterCall = () =>
    enterListedCall({ teamId: PERSONAL_SPACE, streamId: null, threadId, kind: "chat", title });
  const copyLink = () =>
    copyWithToast(getPublicOrigin() + path, t("Ссылка скопирована"), t("Не удалось скопировать ссылку"));
  return (
    <ThreadRow
      variant="list"
      renderStatic
      isActive={isOpen}
      thread={{
        id,
        title,
        unreadCount: unread,
        isMentioned: mentions > 0,
        mentionCount: mentions,
        callParticipants: call?.callParticipants,
        isCallConnected: call?.callState === "in-call",
      }}
      onCallJoin={enterCall}
      onCallExpand={enterCall}
      avatarSlot={<PersonalChatAvatar people={people} />}
      titlePrefix={
        <>
          {/* Takes the presses of the whole row, but not those in its menu. */}
          <Link
            to={path}
            aria-label={title}
            aria-describedby={detailsId}
            aria-current={isOpen ? "page" : undefined}
            data-item-id={id}
            className="absolute inset-0 rounded-xl outline-none focus-visible:focus-ring-inside"
          />
          {chat.pinnedAt ? (
            <Pin
              role="img"
              aria-label={t("Закреплён")}
              className="size-3 fill-current text-faint-foreground"
            />
          ) : null}
        </>
      }
      trailingSlot={<ListTime at={last?.at ?? activeAt} />}
      previewSlot={
        <p className="truncate text-muted-foreground text-ui">
          {draft ?? <LineText text={last?.text || t("Нет сообщений")} />}
        </p>
      }
      detailsId={detailsId}
      outboxIndicator={<OutboxPendingBadge teamId={PERSONAL_SPACE} threadId={threadId} isOpen={isOpen} />}
      onCopyLink={copyLink}
      onDelete={() => usePersonalDeleteRequestStore.getState().request({ chatId: id, title })}
    />
  );
});
