import { MessageSquare, PanelRight, Pencil } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { useOnboardingAnchorRef } from "@/entities/onboarding/anchors";
import { useStreamTitle } from "@/entities/streams/useStreamTitle";
import { useOnlineMemberCount } from "@/entities/team-overview/online";
import { isDirectChat } from "@/entities/team-overview/peers";
import { useTeamsStore } from "@/entities/teams/store";
import { toggleThreadDetails } from "@/features/conversation/surfaceStore";
import {
  useThreadActions,
  useThreadCallbacks,
  useThreadInfo,
  useThreadState,
} from "@/features/conversation/threadContexts";
import { useThreadSurfaceContext } from "@/features/conversation/threadSurface";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { lazyAfterStart } from "@/shared/lib/react/afterStart";
import { useKeyedState } from "@/shared/lib/react/useKeyedState";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { ChatPaneHeader } from "@/widgets/chat-header/ChatPaneHeader";
import { threadHeaderSubtitle } from "./headerRules";
import { ThreadHeaderActions } from "./ThreadHeaderActions";

const ThreadFieldChips = lazyAfterStart(() => import("@/features/thread-fields/ThreadFieldChips"));

/** Heads the chat of a stream. */
export function ThreadHeader() {
  const { t } = useI18n();
  const isMobile = useThreadSurfaceContext().surface === "mobile";
  const { onClose, onToggleMaximize, isMaximized, onChangeTitle } = useThreadCallbacks();
  const title = useThreadState().editableTitle || t("Новый чат");
  const subtitle = useSubtitle();
  const titleRef = useOnboardingAnchorRef("thread-title");
  const [isEditing, setEditing] = useKeyedState(useThreadInfo().thread.id, false);

  return (
    <>
      <ChatPaneHeader
        showBackButton={isMobile}
        onBack={onClose}
        backLabel={t("Назад")}
        onClose={onClose}
        onToggleMaximize={onToggleMaximize}
        isMaximized={isMaximized}
        avatar={<ThreadAvatarBadge title={title} />}
        title={
          isEditing ? (
            <TitleField onEnd={() => setEditing(false)} />
          ) : (
            <span ref={titleRef} title={title}>
              {title}
            </span>
          )
        }
        subtitle={isEditing ? undefined : subtitle}
        onOpenDetails={isEditing ? undefined : toggleThreadDetails}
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

const ThreadAvatarBadge = ({ title }: { title: string }) => (
  <span
    title={title}
    className="flex size-7 max-md:size-8 shrink-0 items-center justify-center rounded-full bg-muted text-muted-foreground"
  >
    <MessageSquare aria-hidden className="size-3.5" />
  </span>
);

function useSubtitle(): string | undefined {
  const { thread } = useThreadInfo();
  const { localParticipants } = useThreadState();
  const { teamId, streamId, number, status } = thread;
  const teamName = useTeamsStore(({ list }) => list.find(({ id }) => id === teamId)?.name);
  const streamTitle = useStreamTitle(teamId, streamId);
  const place = [
    thread.teamName ?? teamName,
    thread.streamTitle ?? streamTitle,
    number && `#${number.replace(/^#/, "")}`,
  ];
  return threadHeaderSubtitle({
    isChat: thread.resource === "chat",
    isPersonalChat: isDirectChat(thread),
    participantCount: localParticipants.length,
    onlineCount: useOnlineMemberCount(localParticipants.map(({ id }) => id)),
    statusName: status?.name,
    breadcrumb: place.filter(Boolean).join(" · "),
  });
}

/** Saves when it is left; Escape leaves the title as it was. */
function TitleField({ onEnd }: { onEnd: () => void }) {
  const { t } = useI18n();
  const { editableTitle } = useThreadState();
  const { setEditableTitle } = useThreadActions();
  const { onChangeTitle } = useThreadCallbacks();
  const [before] = useState(editableTitle);
  const isCancelled = useRef(false);
  const field = useRef<HTMLInputElement>(null);
  useEffect(() => {
    field.current?.focus();
    field.current?.select();
  }, []);

  const end = async () => {
    onEnd();
    const title = editableTitle.trim();
    if (isCancelled.current || !title || title === before.trim()) return setEditableTitle(before);
    try {
      await onChangeTitle?.(title);
    } catch {
      // The page has told why.
      setEditableTitle(before);
    }
  };
  return (
    <input
      ref={field}
      value={editableTitle}
      maxLength={255}
      placeholder={t("Название чата")}
      aria-label={t("Название чата")}
      onChange={({ target }) => setEditableTitle(target.value)}
      onKeyDown={(event) => {
        if (event.nativeEvent.isComposing) return;
        if (event.key === "Escape") {
          event.stopPropagation();
          isCancelled.current = true;
          event.currentTarget.blur();
        } else if (event.key === "Enter") event.currentTarget.blur();
      }}
      onBlur={() => void end()}
      className="h-9 w-full rounded-lg bg-transparent px-2.5 text-base outline-none -outline-offset-3 focus-visible:focus-field"
    />
  );
}
