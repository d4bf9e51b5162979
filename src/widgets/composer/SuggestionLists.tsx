import type { RefObject } from "react";
import type { SlashCategory } from "@/features/text-input/composerText";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { MentionSuggestionList } from "./MentionSuggestionList";
import { SlashMenuList } from "./SlashMenuList";
import { SuggestionPopover } from "./SuggestionPopover";
import type { ComposerController } from "./useComposerController";

const SLASH_TITLES: Record<SlashCategory, string> = {
  documents: "Документы",
  contacts: "Контакты",
  relations: "Связи",
};

interface SuggestionListsProps {
  composer: ComposerController;
  field: RefObject<HTMLTextAreaElement | null>;
}

/** What the composer offers for the sign at the caret: one list at most. */
export default function SuggestionLists({ composer, field }: SuggestionListsProps) {
  const { t } = useI18n();
  const maxVisibleRows = useIsMobileLayout() ? 6 : 8;
  const { isMentionOpen, slashCategory } = composer;
  return (
    <SuggestionPopover field={field} caret={composer.mentionSelection.start}>
      {isMentionOpen ? (
        <MentionSuggestionList
          listId={composer.mentionListId}
          candidates={composer.mentionCandidates}
          state={composer.mentionCandidatesState}
          errorMessage={composer.mentionCandidatesErrorMessage}
          activeIndex={composer.activeMentionIndex}
          maxVisibleRows={maxVisibleRows}
          onHighlight={composer.written.highlight}
          onSelect={(candidate, index) =>
            composer.selectMentionCandidate(candidate, index, "mouse", field.current)
          }
        />
      ) : (
        <SlashMenuList
          listId={composer.slashListId}
          items={composer.slashItems}
          title={slashCategory && t(SLASH_TITLES[slashCategory])}
          state={composer.slashItemsState}
          activeIndex={composer.activeSlashIndex}
          maxVisibleRows={maxVisibleRows}
          onHighlight={composer.written.highlight}
          onSelect={(item) => composer.selectSlashItem(item, field.current)}
        />
      )}
    </SuggestionPopover>
  );
}
