/*
 * Stacks the sections of the details in one scrolling column, with an optional bar that sticks to
 * its top. The thread's kind decides here about fields, streams, relations and members; the other
 * sections are always placed and may draw nothing. Most sections carry the thread id in their key,
 * so moving to another thread mounts them afresh and no draft or open dialog is carried over.
 */
import { X } from "lucide-react";
import { memo, type ReactNode, useState } from "react";
import { isChatThread, isPersonalChat, isStreamThread } from "@/entities/threads/kinds";
import { ChatMembersPanel } from "@/features/chat-members/ChatMembersPanel";
import { useThreadData, useThreadPermissions } from "@/features/conversation/threadData";
import { ThreadNotificationsBell } from "@/features/conversation-actions/ThreadNotificationsBell";
import { StreamFieldsBlock } from "@/features/thread-fields/StreamFieldsBlock";
import { ThreadStreamsBlock } from "@/features/thread-fields/ThreadStreamsBlock";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { ThreadRelationsSection } from "@/widgets/relations/ThreadRelationsSection";
import { AttachmentsSection } from "./AttachmentsSection";
import { ChatPhotoHeader } from "./ChatPhotoHeader";
import { DetailsAppearanceSection } from "./DetailsAppearanceSection";
import { DetailsCallsSection } from "./DetailsCallsSection";
import { DetailsInvitesSection } from "./DetailsInvitesSection";
import { DetailsTitleSection } from "./DetailsTitleSection";
import { DETAILS_BUTTON_CLASS } from "./detailsStyles";
import { PeerProfileHeader } from "./PeerProfileHeader";

interface DetailsListProps {
  /** Without it the list has no bar of its own. */
  menu?: ReactNode;
  /**
   * Has an effect only together with a menu, as the close button is part of that bar.
   */
  onClose?: () => void;
}

/** What there is to know about the conversation, section by section; each says itself whether it is needed. */
function DetailsList({ menu, onClose }: DetailsListProps) {
  const { t } = useI18n();
  const thread = useThreadData(({ about }) => about);
  // Zero while the participants aren't loaded, which counts as "not more than two" below.
  const memberCount = useThreadData(({ people }) => people?.participants?.length ?? 0);
  // Every scroll event sets it, but React skips the render while the boolean stays the same.
  const [isScrolled, setScrolled] = useState(false);
  const { canEditParticipants } = useThreadPermissions();
  // Whoever may ask others in does it there.
  const isJustTwo = isPersonalChat(thread) && memberCount <= 2 && !canEditParticipants;

  // Padding and dividers come from selectors on direct child sections, so a section wrapped in
  // another element would lose both. The bar's negative margin lets the first section begin
  // beneath it; until one scrolls, clicks pass through its empty part. The key prefixes are needed
  // because siblings may not share a key, and the bare thread id would be the same for all.
  return (
    <div
      onScroll={({ currentTarget }) => setScrolled(currentTarget.scrollTop > 0)}
      className="h-full scroll-py-14 overflow-y-auto overscroll-contain [&>section]:border-t [&>section]:px-4 [&>section]:py-3.5 [&>section:first-of-type]:border-t-0"
    >
      {menu && (
        <div
          className={mergeClassNames(
            "pointer-events-none sticky top-0 z-sticky -mb-13 flex justify-end p-2 transition duration-hover",
            // Nothing that one sees may lie under its buttons.
            isScrolled && "pointer-events-auto bg-card shadow-[0_1px_var(--border)]",
          )}
        >
          <div className="pointer-events-auto flex gap-1">
            <ThreadNotificationsBell key={thread.id} triggerClassName={DETAILS_BUTTON_CLASS} />
            {menu}
            {onClose && (
              <TooltipIconButton
                tooltip={t("Закрыть детали")}
                className={DETAILS_BUTTON_CLASS}
                onClick={onClose}
              >
                <X aria-hidden />
              </TooltipIconButton>
            )}
          </div>
        </div>
      )}
      <ChatPhotoHeader key={`chat-${thread.id}`} />
      <PeerProfileHeader key={`peer-${thread.id}`} />
      <DetailsTitleSection key={`title-${thread.id}`} />
      {isStreamThread(thread) && <StreamFieldsBlock key={`fields-${thread.id}`} />}
      {isStreamThread(thread) && <ThreadStreamsBlock key={`streams-${thread.id}`} />}
      {!isChatThread(thread) && <ThreadRelationsSection key={`relations-${thread.id}`} />}
      {!isJustTwo && <ChatMembersPanel key={`members-${thread.id}`} />}
      <DetailsCallsSection key={`calls-${thread.id}`} />
      <DetailsInvitesSection />
      <DetailsAppearanceSection key={`appearance-${thread.id}`} />
      <AttachmentsSection />
    </div>
  );
}

/**
 * Props are compared shallowly: a menu element created anew on each render of the parent makes the
 * list render too.
 */
export default memo(DetailsList);
