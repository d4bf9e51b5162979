import { MessageCircleDashed, Pin } from "lucide-react";
import { type ReactNode, useId } from "react";
import type { MentionNameResolver } from "@/entities/messages/plainText";
import { formatClockTime } from "@/shared/lib/format/dates";
import { useLongPressContextMenu } from "@/shared/lib/gestures/useLongPressContextMenu";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Avatar } from "@/shared/ui/avatar/Avatar";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { CallPresenceBadge } from "./CallPresenceBadge";
import { LastMessage } from "./LastMessage";
import { SipCallIndicator } from "./SipCallIndicator";
import { type ThreadRowActions, ThreadRowMenu } from "./ThreadRowMenu";
import { UnreadBadge } from "./UnreadBadge";
import { UnreadDot } from "./UnreadDot";

/** A conversation as its row shows it, from whichever list it comes. */
export interface ThreadRowData {
  id: string;
  title: string;
  /** As written; the row makes one line of it. */
  lastMessage?: string;
  lastAuthor?: string;
  /** The text names its author already. */
  lastMessageWithAuthor?: boolean;
  /** Epoch ms. */
  lastTime?: number | null;
  unreadCount?: number;
  isMentioned?: boolean;
  mentionCount?: number;
  /** New ones, to the viewer's messages. */
  reactionCount?: number;
  notificationMode?: "all" | "participating" | "mentions";
  /** Something is new that has no number. */
  hasUnread?: boolean;
  isPinned?: boolean;
  /** There while a call runs, also as an empty list. */
  callParticipants?: readonly { id: string; name: string; avatarUrl?: string | null }[];
  /** The viewer is in the call. */
  isCallConnected?: boolean;
  sipCallState?: string | null;
}

interface ThreadRowProps extends Omit<ThreadRowActions, "onTogglePin"> {
  thread: ThreadRowData;
  variant?: "card" | "list";
  isActive?: boolean;
  /** Leaves clicks and keys to the element around it. */
  renderStatic?: boolean;
  onClick?: () => void;
  onCallJoin?: () => void;
  onCallExpand?: () => void;
  avatarSlot?: ReactNode;
  hideAvatar?: boolean;
  /** In the place of the last message; null leaves it empty. */
  previewSlot?: ReactNode;
  titlePrefix?: ReactNode;
  titleAccessory?: ReactNode;
  /** In the place of the time. */
  trailingSlot?: ReactNode;
  outboxIndicator?: ReactNode;
  mentionLookup?: MentionNameResolver;
  /** For an `aria-describedby`: what the row tells besides its title. */
  detailsId?: string;
  className?: string;
}

const LOOKS = {
  list: {
    base: "h-14 rounded-xl px-2",
    idle: "hover:bg-accent",
    active: "is-open-here",
    inCall: "is-in-call",
  },
  card: {
    base: "min-h-15 rounded-xl border bg-card px-3 py-2 shadow-xs hover:border-input hover:shadow-card",
    idle: "",
    active: "border-primary/40 bg-primary-soft",
    inCall: "border-success/40 bg-success-soft",
  },
};

/** The row of every list of conversations. */
export function ThreadRow({
  thread,
  variant = "card",
  isActive = false,
  renderStatic = false,
  onClick,
  onMarkRead,
  onCopyLink,
  onDelete,
  onCallJoin,
  onCallExpand,
  avatarSlot,
  hideAvatar = false,
  previewSlot,
  titlePrefix,
  titleAccessory,
  trailingSlot,
  outboxIndicator,
  mentionLookup,
  detailsId,
  className,
}: ThreadRowProps) {
  const { t } = useI18n();
  const {
    title,
    lastTime,
    unreadCount = 0,
    isMentioned = false,
    reactionCount = 0,
    callParticipants,
    isCallConnected = false,
  } = thread;
  const hasBadge = unreadCount > 0 || isMentioned || reactionCount > 0;
  const actions = { onMarkRead: hasBadge ? onMarkRead : undefined, onCopyLink, onDelete };
  const hasMenu = Object.values(actions).some(Boolean);
  const { touchHandlers, interceptClick } = useLongPressContextMenu(hasMenu);

  const ownDetailsId = useId();
  const isButton = !renderStatic && onClick !== undefined;
  const look = LOOKS[variant];
  const titleClass = `truncate text-sm ${hasBadge || thread.hasUnread ? "font-semibold" : "font-medium"}`;
  const time = typeof lastTime === "number" ? formatClockTime(lastTime) : null;

  return (
    <ThreadRowMenu {...actions} title={title}>
      <div
        {...touchHandlers}
        onClickCapture={interceptClick}
        className={mergeClassNames(
          "relative flex shrink-0 items-center gap-2.5 transition duration-hover",
          look.base,
          isCallConnected ? look.inCall : isActive ? look.active : look.idle,
          touchHandlers && "select-none [-webkit-touch-callout:none]",
          className,
        )}
      >
        {avatarSlot ?? (!hideAvatar && <AuthorAvatar thread={thread} />)}
        <div className="min-w-0 flex-1">
          <div className="flex items-center gap-1">
            {titlePrefix}
            {isButton ? (
              <button
                type="button"
                dir="auto"
                title={title}
                aria-current={isActive || undefined}
                aria-describedby={detailsId ?? ownDetailsId}
                onClick={onClick}
                // Takes the presses of the whole row; a call's own button lies above.
                className={`${titleClass} scroll-my-8 text-start outline-none after:absolute after:inset-0 after:rounded-xl focus-visible:after:focus-ring`}
              >
                {title}
              </button>
            ) : (
              <bdi title={title} className={titleClass}>
                {title}
              </bdi>
            )}
            {thread.isPinned && (
              <Pin
                role="img"
                aria-label={t("Закреплён")}
                data-testid="thread-pin-indicator"
                className="size-3 fill-current text-faint-foreground"
              />
            )}
            {titleAccessory}
            {thread.sipCallState && <SipCallIndicator state={thread.sipCallState} />}
            <span className="ms-auto flex shrink-0 items-center gap-1 ps-2 text-muted-foreground text-tiny">
              {trailingSlot ?? time}
            </span>
          </div>
          <div id={detailsId ?? ownDetailsId} className="flex h-5 items-center gap-2">
            <div className="flex min-w-0 flex-1 items-center">
              {callParticipants ? (
                <CallPresenceBadge
                  state={isCallConnected ? "in-call" : "active-without-me"}
                  participantCount={callParticipants.length}
                  participants={callParticipants}
                  ariaLabel={isCallConnected ? t("Вернуться к звонку") : t("Присоединиться к звонку")}
                  onClick={(isCallConnected ? undefined : onCallJoin) ?? onCallExpand ?? onClick}
                  className="relative"
                />
              ) : previewSlot === undefined ? (
                <LastMessage thread={thread} mentionLookup={mentionLookup} />
              ) : (
                previewSlot
              )}
            </div>
            {hasBadge ? (
              <UnreadBadge
                count={unreadCount}
                isMentioned={isMentioned}
                mode={thread.notificationMode}
                mentionCount={thread.mentionCount}
                reactionCount={reactionCount}
              />
            ) : (
              thread.hasUnread && <UnreadDot />
            )}
            {outboxIndicator}
          </div>
        </div>
      </div>
    </ThreadRowMenu>
  );
}

function AuthorAvatar({ thread: { lastAuthor } }: Pick<ThreadRowProps, "thread">) {
  if (lastAuthor) return <Avatar name={lastAuthor} size="lg" />;
  return (
    <span className="flex size-10 shrink-0 items-center justify-center rounded-full bg-muted text-muted-foreground">
      <MessageCircleDashed aria-hidden className="size-[18px]" />
    </span>
  );
}
