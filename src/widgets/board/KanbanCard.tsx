import { PreviewCard } from "@base-ui/react/preview-card";
import { Pin, UsersRound } from "lucide-react";
import { memo, type ReactNode, type Ref } from "react";
import { useIsDetachedWindowOpen } from "@/shared/lib/detachedWindow/detachedWindowStore";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { DETACHED_WINDOW_ROW_CLASS, OpenInWindowChip } from "@/shared/ui/OpenInWindowChip";
import { PreviewCardContent } from "@/shared/ui/PreviewCardContent";
import { ThreadCallBadge } from "@/widgets/lists/ThreadCallBadge";
import { UnreadBadge } from "@/widgets/lists/UnreadBadge";
import { DeadlineChip } from "./DeadlineChip";
import { type BoardThread, splitVisibleTags } from "./kanbanColumns";
import { MemberAvatar } from "./MemberAvatar";

interface KanbanCardProps {
  thread: BoardThread;
  /** The chat's column says that it is done. */
  isDone?: boolean;
  /** The chat is open beside the board. */
  isActive?: boolean;
  isPinned?: boolean;
  onTogglePin?: () => void;
  /** Without it the card only shows. */
  onOpen?: (threadId: string) => void;
  /** Below the tags. */
  children?: ReactNode;
  /** The title, by which the keyboard takes the card. */
  handleRef?: Ref<HTMLButtonElement>;
  /** The id of the text that says how. */
  handleHintId?: string;
  className?: string;
}

/** A chat on the board. */
export const KanbanCard = memo(function KanbanCard({
  thread,
  isDone,
  isActive = false,
  isPinned = false,
  onTogglePin,
  onOpen,
  handleRef,
  handleHintId,
  className,
  children,
}: KanbanCardProps) {
  const { t } = useI18n();
  const { title, tags, responsible, users, deadline, unreadCount, isMentioned, callParticipants } = thread;
  const isInWindow = useIsDetachedWindowOpen("thread", thread.id);
  const { visible, hidden } = splitVisibleTags(tags);
  const clampedTitle = <span className="line-clamp-2">{title}</span>;
  const pinLabel = isPinned ? t("Открепить") : t("Закрепить");
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the keyboard has the button of the title
    <article
      aria-current={isActive || undefined}
      onClick={onOpen && (() => onOpen(thread.id))}
      className={mergeClassNames(
        "group/row relative flex flex-col gap-2 rounded-xl border border-border/70 bg-card p-3 shadow-xs transition duration-hover",
        isActive
          ? "border-primary bg-linear-to-r from-primary/10 to-card"
          : "hover:border-input hover:shadow-card",
        isInWindow && DETACHED_WINDOW_ROW_CLASS,
        className,
      )}
    >
      <div className="flex items-start gap-1.5">
        <h3 title={title} className="min-w-0 flex-1 break-words font-medium text-sm">
          {onOpen ? (
            <button
              type="button"
              ref={handleRef}
              aria-describedby={handleHintId}
              className="block max-w-full cursor-[inherit] scroll-my-17 text-start outline-none after:pointer-events-none after:absolute after:inset-0 after:rounded-xl focus-visible:after:focus-ring focus-visible:after:-outline-offset-2"
            >
              {clampedTitle}
            </button>
          ) : (
            clampedTitle
          )}
        </h3>
        {isInWindow && <OpenInWindowChip />}
        {isPinned && !onTogglePin && (
          <Pin
            role="img"
            aria-label={t("Закреплён")}
            className="mt-0.75 size-3.5 shrink-0 fill-current text-primary"
          />
        )}
        {onTogglePin && (
          <button
            type="button"
            title={pinLabel}
            aria-label={pinLabel}
            onClick={(event) => {
              event.stopPropagation();
              onTogglePin();
            }}
            className={mergeClassNames(
              "-my-0.5 flex size-6 shrink-0 items-center justify-center rounded-sm outline-none focus-visible:focus-ring",
              isPinned ? "text-primary" : "row-action-of-mouse text-muted-foreground hover:text-foreground",
            )}
          >
            <Pin aria-hidden className={isPinned ? "size-3.5 fill-current" : "size-3.5"} />
          </button>
        )}
        <UnreadBadge
          count={unreadCount}
          isMentioned={isMentioned}
          mode={thread.notificationMode}
          mentionCount={thread.mentionCount}
        />
      </div>
      {visible.length > 0 && (
        <p className="flex items-center gap-1.5 text-muted-foreground text-xs">
          <span className="truncate">{visible.join(" · ")}</span>
          {hidden.length > 0 && (
            <Counter
              label={t("Ещё теги: {{names}}", { names: hidden.join(", ") })}
              className="shrink-0 rounded-full bg-accent px-1.5 font-medium text-tiny"
              card={
                <ul className="flex flex-wrap gap-1 p-1.5">
                  {hidden.map((tag) => (
                    <li key={tag} className="rounded-full bg-accent px-2 py-0.5 text-xs">
                      {tag}
                    </li>
                  ))}
                </ul>
              }
            >
              +{hidden.length}
            </Counter>
          )}
        </p>
      )}
      {callParticipants && (
        <ThreadCallBadge
          threadId={thread.id}
          participants={callParticipants}
          onOpenThread={onOpen}
          className="self-start"
        />
      )}
      {children}
      {(responsible || users.length > 0 || deadline !== null) && (
        <div className="flex h-5 items-center gap-2.5 text-muted-foreground">
          {responsible && (
            <span role="img" title={responsible.name} aria-label={responsible.name} className="flex">
              <MemberAvatar {...responsible} />
            </span>
          )}
          {users.length > 0 && (
            <Counter
              label={`${t("Участники")}: ${users.map(({ name }) => name).join(", ")}`}
              className="flex items-center gap-1 text-xs"
              card={
                <>
                  <p className="px-1.5 py-1 text-muted-foreground text-xs">
                    {t("Участники")} · {users.length}
                  </p>
                  <ul>
                    {users.map((user) => (
                      <li key={user.id} className="flex h-8 items-center gap-2 px-1.5 font-medium text-ui">
                        <MemberAvatar {...user} />
                        <span className="truncate">{user.name}</span>
                      </li>
                    ))}
                  </ul>
                </>
              }
            >
              <UsersRound aria-hidden className="size-3.5" />
              {users.length}
            </Counter>
          )}
          {deadline !== null && <DeadlineChip deadline={deadline} isDone={isDone} className="ms-auto" />}
        </div>
      )}
    </article>
  );
});

interface CounterProps {
  /** All that it counts. */
  label: string;
  card: ReactNode;
  className: string;
  children: ReactNode;
}

/** A number that tells under the pointer what it stands for. */
function Counter({ label, card, className, children }: CounterProps) {
  return (
    <PreviewCard.Root>
      <PreviewCard.Trigger
        render={<span />}
        role="img"
        delay={120}
        closeDelay={120}
        aria-label={label}
        className={className}
      >
        {children}
      </PreviewCard.Trigger>
      {/* Reading in it doesn't open the chat. */}
      <PreviewCardContent onClick={(event) => event.stopPropagation()}>{card}</PreviewCardContent>
    </PreviewCard.Root>
  );
}
