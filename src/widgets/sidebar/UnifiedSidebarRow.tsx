import { BellOff, Check, CheckCheck, MessageCircle, Pin } from "lucide-react";
import { type KeyboardEvent, type MouseEvent, memo, useId } from "react";
import { useIsUserOnline } from "@/entities/team-overview/online";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { CALL_STATE_LABELS } from "@/features/call-session/callStateLabels";
import type { SidebarItem } from "@/features/sidebar-items/items";
import { windowKindOf } from "@/features/sidebar-items/useOpenSidebarItem";
import { offers } from "@/shared/config/contours";
import { useIsDetachedWindowOpen } from "@/shared/lib/detachedWindow/detachedWindowStore";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Avatar } from "@/shared/ui/avatar/Avatar";
import { OnlineAvatar } from "@/shared/ui/avatar/OnlineAvatar";
import { SystemChatAvatar } from "@/shared/ui/avatar/SystemChatAvatar";
import { ListTime } from "@/shared/ui/ListTime";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { DETACHED_WINDOW_ROW_CLASS, OpenInWindowChip } from "@/shared/ui/OpenInWindowChip";
import { CallPresenceBadge } from "@/widgets/lists/CallPresenceBadge";
import { enterListedCall } from "@/widgets/lists/enterListedCall";
import { LineText } from "@/widgets/lists/LineText";
import { OutboxPendingBadge } from "@/widgets/lists/OutboxPendingBadge";
import { ThreadRow } from "@/widgets/lists/ThreadRow";
import { UnreadBadge } from "@/widgets/lists/UnreadBadge";
import { UnreadDot } from "@/widgets/lists/UnreadDot";
import { useDraftPreview } from "@/widgets/lists/useDraftPreview";
import { useItemWithoutDeleted } from "./useItemWithoutDeleted";
import { useLastMessageReadState } from "./useLastMessageReadState";

export type SidebarDensity = "compact" | "comfortable";

/** Rows that were never active have times of 0 or so. */
const MIN_LIST_TIMESTAMP_MS = 1e12;

interface UnifiedSidebarRowProps {
  item: SidebarItem;
  isActive: boolean;
  /** Must stay the same function: a row draws again only when its own item changes. */
  onOpen(item: SidebarItem): void;
  density?: SidebarDensity;
}

export const UnifiedSidebarRow = memo(function UnifiedSidebarRow({
  item: listedItem,
  isActive,
  onOpen,
  density = "compact",
}: UnifiedSidebarRowProps) {
  const { t } = useI18n();
  const item = useItemWithoutDeleted(listedItem);
  const detailsId = useId();
  const teamId = useActiveWorkspaceId();
  const isInWindow = useIsDetachedWindowOpen(windowKindOf(item), item.id);
  const isOnline = useIsUserOnline(item.isDirect ? item.peerUserId : null);
  const { id, kind, title, unreadCount, isMentioned, mentionCount, reactionCount } = item;
  const { isMuted, previewText, last, state } = item;

  const isChat = kind === "chat" || kind === "thread";
  // The composer of an open chat shows its draft itself.
  const draft = useDraftPreview(id, { enabled: isChat && !isActive });
  const shownTs = isChat && last && last.at > MIN_LIST_TIMESTAMP_MS ? last.at : item.activityTs;
  const hasBadge = unreadCount > 0 || isMentioned || reactionCount > 0;
  const mode = isMuted ? "mentions" : "all";
  const isComfortable = density === "comfortable";

  const name =
    kind === "stream"
      ? t("{{title}}, команда", { title })
      : isOnline
        ? t("{{title}}, онлайн", { title })
        : title;
  const avatar = <ItemAvatar item={item} isOnline={isOnline} size={isComfortable ? "xl" : "lg"} />;
  const pinMark = item.pinnedAt !== null && (
    <Pin role="img" aria-label={t("Закреплён")} className="size-3 fill-current text-faint-foreground" />
  );
  const muteMark = isMuted && (
    <BellOff
      role="img"
      aria-label={t("Уведомления: только упоминания")}
      className="size-3 text-faint-foreground"
    />
  );
  const timeWithMark = shownTs > MIN_LIST_TIMESTAMP_MS && (
    <>
      <ReadMark item={item} />
      <ListTime at={shownTs} />
    </>
  );
  const preview = draft ?? (previewText && <LineText text={previewText} />);
  const outboxBadge = teamId && kind === "chat" && (
    <OutboxPendingBadge teamId={teamId} threadId={id} isOpen={isActive} />
  );
  const joinCall = (event: MouseEvent) => {
    event.stopPropagation();
    const place = { teamId: teamId ?? "", threadId: id, streamId: item.streamId ?? null, title };
    enterListedCall({ ...place, kind: kind === "thread" ? "thread" : "chat" });
  };
  const callBadge = item.callState && (
    // biome-ignore lint/a11y/noStaticElementInteractions: a row is one button and can hold no other; with the keyboard one joins at the bar of the open chat
    // biome-ignore lint/a11y/useKeyWithClickEvents: the same
    <span onClick={joinCall}>
      <CallPresenceBadge
        state={item.callState}
        participantCount={item.callParticipantCount ?? 0}
        participants={item.callParticipants}
        ariaLabel={t(CALL_STATE_LABELS[item.callState])}
        className="transition-colors duration-hover hover:bg-success-soft"
      />
    </span>
  );

  return (
    // biome-ignore lint/a11y/useSemanticElements: a button element may not hold paragraphs
    <div
      role="button"
      tabIndex={0}
      {...pressHandlers(() => onOpen(item))}
      aria-label={name}
      aria-describedby={detailsId}
      aria-current={isActive ? "page" : undefined}
      data-testid="sidebar-unified-row"
      data-item-id={id}
      data-item-kind={kind}
      data-open-in-window={isInWindow || undefined}
      title={isInWindow ? t("Открыт в отдельном окне") : undefined}
      className="cursor-pointer select-none rounded-xl outline-none focus-visible:focus-ring-inside"
    >
      {isComfortable ? (
        <div
          className={mergeClassNames(
            "flex min-h-19.5 items-start gap-3 rounded-xl px-2 py-2.5 transition-colors duration-hover hover:bg-accent",
            isActive && "bg-accent",
          )}
        >
          {avatar}
          <div className="min-w-0 flex-1">
            <div className="flex items-center gap-1">
              {pinMark}
              <bdi
                className={mergeClassNames(
                  "truncate text-message leading-5",
                  hasBadge || state?.markedUnread ? "font-semibold" : "font-medium",
                )}
              >
                {title}
              </bdi>
              {muteMark}
              <span className="ms-auto flex shrink-0 items-center gap-1 ps-2 text-muted-foreground text-xs">
                {timeWithMark}
              </span>
            </div>
            <div id={detailsId} className="mt-0.5 flex items-start gap-2">
              <div className="min-w-0 flex-1">
                {callBadge ?? <p className="line-clamp-2 text-muted-foreground text-ui">{preview}</p>}
              </div>
              {hasBadge ? (
                <UnreadBadge
                  count={unreadCount}
                  isMentioned={isMentioned}
                  mode={mode}
                  mentionCount={mentionCount}
                  reactionCount={reactionCount}
                  className="mt-px"
                />
              ) : (
                state?.markedUnread && <UnreadDot />
              )}
              {outboxBadge}
            </div>
          </div>
        </div>
      ) : (
        <ThreadRow
          renderStatic
          variant="list"
          isActive={isActive}
          thread={{
            id,
            title,
            unreadCount,
            isMentioned,
            mentionCount,
            reactionCount,
            notificationMode: mode,
            hasUnread: state?.markedUnread,
            // Where the list has sections, a room stands out like the chats of a stream.
            isCallConnected: offers("channels") && item.callState === "in-call",
          }}
          avatarSlot={avatar}
          titlePrefix={pinMark}
          titleAccessory={muteMark}
          trailingSlot={isInWindow ? <OpenInWindowChip /> : timeWithMark}
          className={isInWindow ? DETACHED_WINDOW_ROW_CLASS : undefined}
          previewSlot={
            callBadge ?? (preview && <p className="truncate text-muted-foreground text-ui">{preview}</p>)
          }
          detailsId={detailsId}
          outboxIndicator={outboxBadge}
        />
      )}
    </div>
  );
});

function pressHandlers(onPress: () => void) {
  return {
    onClick: onPress,
    onKeyDown(event: KeyboardEvent) {
      if (event.key !== "Enter" && event.key !== " ") return;
      event.preventDefault();
      onPress();
    },
  };
}

function ItemAvatar({ item, isOnline, size }: { item: SidebarItem; isOnline: boolean; size: "lg" | "xl" }) {
  const { kind, itemType, title, avatarUrl, isDirect } = item;
  const isLarge = size === "xl";
  if (itemType === "SYSTEM_CHAT") {
    return <SystemChatAvatar label={title} size={size} className={isLarge ? "size-12" : undefined} />;
  }
  if (isDirect) return <OnlineAvatar name={title} avatarUrl={avatarUrl} isOnline={isOnline} size={size} />;
  if (kind === "bridgeThread" && !avatarUrl) {
    return (
      <span
        className={mergeClassNames(
          "flex shrink-0 items-center justify-center rounded-full bg-muted text-muted-foreground",
          isLarge ? "size-12" : "size-10",
        )}
      >
        <MessageCircle aria-hidden className="size-[18px]" />
      </span>
    );
  }
  return (
    <Avatar
      name={title}
      src={avatarUrl}
      size={size}
      className={kind === "stream" ? "rounded-lg" : undefined}
    />
  );
}

function ReadMark({ item }: { item: SidebarItem }) {
  const { t } = useI18n();
  const readState = useLastMessageReadState(item);
  if (!readState) return null;
  const isRead = readState === "read";
  const Icon = isRead ? CheckCheck : Check;
  return (
    <Icon
      role="img"
      aria-label={isRead ? t("Прочитано") : t("Отправлено")}
      data-read-state={readState}
      className={`size-3.5 ${isRead ? "text-primary" : "text-faint-foreground"}`}
    />
  );
}
