import { MessageSquare, PanelRight, Pencil } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { useOnboardingAnchorRef } from "@/entities/onboarding/anchors";
import { useOnlineMemberCount } from "@/entities/team-overview/online";
import { isDirectChat } from "@/entities/team-overview/peers";
import { toggleThreadDetails } from "@/features/conversation/surfaceStore";
import { useThreadCallbacks } from "@/features/conversation/threadCallbacks";
import { useThreadData } from "@/features/conversation/threadData";
import { useThreadSurfaceContext } from "@/features/conversation/threadSurface";
import { useThreadBreadcrumb } from "@/features/conversation/useThreadBreadcrumb";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { drawnAfterStart } from "@/shared/lib/react/afterStart";
import { useKeyedState } from "@/shared/lib/react/useKeyedState";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { ChatPaneHeader } from "@/widgets/chat-header/ChatPaneHeader";
import { threadHeaderSubtitle } from "./headerRules";
import { Thread } from "./Thread";
import { ThreadHeaderActions } from "./ThreadHeaderActions";

const ThreadFieldChips = drawnAfterStart(
  () => import("@/features/thread-fields/ThreadFieldChips"),
  () => <RoomForChips />,
);

const NOBODY: string[] = [];

/** Heads the chat of a stream. */
export function ThreadHeader() {
  const { t } = useI18n();
  const isMobile = useThreadSurfaceContext().surface === "mobile";
  const { onClose, onToggleMaximize, isMaximized, onChangeTitle } = useThreadCallbacks();
  const { id, name, streamId } = useThreadData(({ about }) => about);
  // Until the service calls it so.
  const [chosenName, setChosenName] = useKeyedState<string | null>(`${id} ${name}`, null);
  const title = (chosenName ?? name) || t("Новый чат");
  const subtitle = useThreadSubtitle();
  const titleRef = useOnboardingAnchorRef("thread-title");
  const [isEditing, setEditing] = useKeyedState(id, false);
  /** To be saved again. */
  const [refusedName, setRefusedName] = useKeyedState<string | null>(id, null);
  const rename = async (text: string | null) => {
    setEditing(false);
    setRefusedName(null);
    const chosen = text?.trim();
    if (!chosen || chosen === name.trim()) return;
    setChosenName(chosen);
    try {
      await onChangeTitle?.(chosen);
    } catch {
      // The page has told why.
      setChosenName(null);
      setRefusedName(chosen);
    }
  };

  return (
    <>
      <ChatPaneHeader
        showBackButton={isMobile}
        onBack={onClose}
        backLabel={t("Назад")}
        onClose={onClose}
        onToggleMaximize={onToggleMaximize}
        isMaximized={isMaximized}
        surface={streamId ? { kind: "thread", id, streamId } : undefined}
        avatar={<ThreadAvatarBadge title={title} />}
        title={
          isEditing ? (
            <TitleField name={refusedName ?? name} onEnd={rename} />
          ) : (
            <span ref={titleRef} title={title}>
              {title}
            </span>
          )
        }
        subtitle={isEditing ? undefined : subtitle}
        onOpenDetails={isEditing ? undefined : toggleThreadDetails}
        callSlot={<Thread.ThreadCallBubble />}
        actions={
          <>
            <ThreadHeaderActions />
            {isMobile && onChangeTitle && !isEditing && (
              <TooltipIconButton
                tooltip={t("Редактировать")}
                onClick={() => setEditing(true)}
                className="size-touch text-muted-foreground"
              >
                <Pencil aria-hidden />
              </TooltipIconButton>
            )}
            {isMobile && (
              <TooltipIconButton
                tooltip={t("Свойства чата")}
                onClick={toggleThreadDetails}
                className="size-touch text-muted-foreground"
              >
                <PanelRight aria-hidden />
              </TooltipIconButton>
            )}
          </>
        }
      />
      {isMobile && <ThreadFieldChips />}
    </>
  );
}

function RoomForChips() {
  const hasStatus = useThreadData(({ about }) => Boolean(about.status));
  return hasStatus && <div className="-mt-px h-[calc(2.75rem+1px)] shrink-0 border-b bg-background" />;
}

const ThreadAvatarBadge = ({ title }: { title: string }) => (
  <span
    title={title}
    className="flex size-7 max-md:size-8 shrink-0 items-center justify-center rounded-full bg-muted text-muted-foreground"
  >
    <MessageSquare aria-hidden className="size-3.5" />
  </span>
);

export function useThreadSubtitle(): string | undefined {
  const thread = useThreadData(({ about }) => about);
  const memberIds = useThreadData(({ people }) => people?.participants?.map(({ id }) => id)) ?? NOBODY;
  const breadcrumb = useThreadBreadcrumb();
  return threadHeaderSubtitle({
    isChat: thread.resource === "chat",
    isPersonalChat: isDirectChat(thread),
    participantCount: memberIds.length,
    onlineCount: useOnlineMemberCount(memberIds),
    statusName: thread.status?.name,
    breadcrumb,
  });
}

/** Ends with what was typed when it is left; after Escape with null. */
function TitleField({ name, onEnd }: { name: string; onEnd: (title: string | null) => void }) {
  const { t } = useI18n();
  const [title, setTitle] = useState(name);
  const isCancelled = useRef(false);
  const field = useRef<HTMLInputElement>(null);
  useEffect(() => {
    field.current?.focus();
    field.current?.select();
  }, []);

  return (
    <input
      ref={field}
      value={title}
      maxLength={255}
      placeholder={t("Название чата")}
      aria-label={t("Название чата")}
      onChange={({ target }) => setTitle(target.value)}
      onKeyDown={(event) => {
        if (event.nativeEvent.isComposing) return;
        if (event.key === "Escape") {
          event.stopPropagation();
          isCancelled.current = true;
          event.currentTarget.blur();
        } else if (event.key === "Enter") event.currentTarget.blur();
      }}
      onBlur={() => onEnd(isCancelled.current ? null : title)}
      className="h-9 w-full rounded-lg bg-transparent px-2.5 text-base outline-none -outline-offset-3 focus-visible:focus-field"
    />
  );
}
