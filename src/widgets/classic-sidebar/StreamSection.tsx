import { BellOff, ChevronDown, type LucideIcon, MessageSquare, Pin } from "lucide-react";
import { useState } from "react";
import { conversationKey } from "@/entities/conversations/key";
import { hasNews, useConversationRow, useSomeConversationRows } from "@/entities/conversations/rows";
import type { TeamStream } from "@/entities/streams/chatLists";
import { type PinnedThread, splitPinnedFromUnread } from "@/entities/streams/pinned";
import type { SidebarItem } from "@/features/sidebar-items/items";
import type { OpenSidebarItem } from "@/features/sidebar-items/useOpenSidebarItem";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { NAV_ITEM_ACTIVE_CLASS, NAV_ITEM_BASE_CLASS, NAV_ITEM_IDLE_CLASS } from "@/shared/ui/navRow";
import { StreamGlyph } from "@/shared/ui/StreamGlyph";
import { UnreadBadge } from "@/widgets/lists/UnreadBadge";
import { useStreamCollapse } from "./useStreamCollapse";

/** How many unread chats show before the rest is asked for. */
const PREVIEW_LIMIT = 5;

interface StreamSectionProps {
  teamId: string;
  item: SidebarItem;
  unreadThreads: TeamStream["unreadThreads"];
  pinnedThreads?: readonly PinnedThread[];
  isActive: boolean;
  openThreadId: string | undefined;
  onOpen: OpenSidebarItem;
}

/** A stream, and below it its unread and pinned chats. One that is muted keeps them to itself. */
export function StreamSection({ item, isActive, openThreadId, onOpen, ...rest }: StreamSectionProps) {
  const { t } = useI18n();
  const { teamId } = rest;
  const rows = useSomeConversationRows(
    teamId,
    rest.unreadThreads.map(({ id }) => id),
  );
  const { unreadThreads, pinnedThreads } = splitPinnedFromUnread(
    rest.unreadThreads.filter((_, index) => rows[index] && hasNews(rows[index])),
    rest.pinnedThreads,
  );
  const [isCollapsed, toggle] = useStreamCollapse(item.id);
  const [isWhole, setWhole] = useState(false);
  const { title, isMuted, unreadCount, isMentioned, mentionCount, reactionCount } = item;
  const hasThreads = !isMuted && unreadThreads.length + pinnedThreads.length > 0;
  const isOpen = hasThreads && !isCollapsed;
  const pillOf = (icon: LucideIcon) => (thread: { id: string; title: string }) => (
    <ThreadPill
      key={thread.id}
      teamId={teamId}
      icon={icon}
      thread={thread}
      isActive={isActive && thread.id === openThreadId}
      onOpen={() => onOpen(item, thread.id)}
    />
  );
  return (
    <div className={isOpen ? "my-0.5 flex flex-col gap-0.5 rounded-xl border bg-background p-1" : undefined}>
      <div className="flex items-center">
        <button
          type="button"
          title={title}
          aria-current={isActive ? "page" : undefined}
          data-item-id={item.id}
          onClick={() => onOpen(item)}
          className={rowClass(isActive)}
        >
          <StreamGlyph
            className={mergeClassNames(
              "size-4 shrink-0",
              isActive ? "fill-primary" : isMuted && "opacity-50",
            )}
          />
          <span className={mergeClassNames("truncate", isMuted && !isActive && "text-muted-foreground")}>
            {title}
          </span>
          {isMuted && (
            <BellOff
              role="img"
              aria-label={t("Уведомления: только упоминания")}
              className="size-3 shrink-0 text-faint-foreground"
            />
          )}
          {!isOpen && (
            <UnreadBadge
              count={unreadCount}
              mode={isMuted ? "mentions" : "all"}
              isMentioned={isMentioned}
              mentionCount={mentionCount}
              reactionCount={reactionCount}
              className="ms-auto"
            />
          )}
        </button>
        {hasThreads && (
          <button
            type="button"
            aria-label={t("Развернуть чаты команды")}
            aria-expanded={isOpen}
            onClick={toggle}
            className="flex size-8 shrink-0 items-center justify-center rounded-lg text-muted-foreground outline-none hover:bg-accent focus-visible:focus-ring max-md:size-touch"
          >
            <ChevronDown
              aria-hidden
              className={mergeClassNames(
                "size-4 transition-transform duration-panel",
                isCollapsed && "-rotate-90",
              )}
            />
          </button>
        )}
      </div>
      {isOpen && (
        <>
          {(isWhole ? unreadThreads : unreadThreads.slice(0, PREVIEW_LIMIT)).map(pillOf(MessageSquare))}
          {unreadThreads.length > PREVIEW_LIMIT && (
            <button
              type="button"
              aria-expanded={isWhole}
              onClick={() => setWhole(!isWhole)}
              className={mergeClassNames(rowClass(false), "ps-8 text-muted-foreground text-xs")}
            >
              {isWhole ? t("Свернуть") : t("Показать все")}
            </button>
          )}
          {pinnedThreads.map(pillOf(Pin))}
        </>
      )}
    </div>
  );
}

const rowClass = (isActive: boolean) =>
  mergeClassNames(
    NAV_ITEM_BASE_CLASS,
    "w-full min-w-0 text-start text-sm max-md:h-touch",
    isActive ? NAV_ITEM_ACTIVE_CLASS : NAV_ITEM_IDLE_CLASS,
  );

interface ThreadPillProps {
  teamId: string;
  thread: { id: string; title: string };
  icon: LucideIcon;
  isActive: boolean;
  onOpen: () => void;
}

function ThreadPill({ teamId, thread, icon: Icon, isActive, onOpen }: ThreadPillProps) {
  const { unread, mentions, reactions } = useConversationRow(
    conversationKey(teamId, thread.id),
    (row) => row,
  );
  const title = thread.title || `#${thread.id}`;
  return (
    <button
      type="button"
      title={title}
      aria-current={isActive ? "page" : undefined}
      onClick={onOpen}
      className={rowClass(isActive)}
    >
      <Icon aria-hidden className="size-3.5 shrink-0 opacity-50" />
      <span className="truncate">{title}</span>
      <UnreadBadge count={unread} isMentioned={mentions > 0} reactionCount={reactions} className="ms-auto" />
    </button>
  );
}
