import { isFeatureEnabled } from "@/shared/config/build";
import { failureText } from "@/shared/lib/http/failureText";
import { translate } from "@/shared/lib/i18n/translate";
import type { MentionCandidate, SlashCategory, SlashItem, SuggestionsState } from "./composerText";
import type { MentionTrigger } from "./triggers";
import type { MentionSources } from "./useMentionSources";

interface Suggestions {
  mentionCandidates: MentionCandidate[];
  mentionCandidatesState: SuggestionsState;
  mentionCandidatesErrorMessage?: string;
  slashItems: SlashItem[];
  slashItemsState: Exclude<SuggestionsState, "error">;
}

const NOTHING: Suggestions = {
  mentionCandidates: [],
  mentionCandidatesState: "empty",
  slashItems: [],
  slashItemsState: "ready",
};

/** What is offered for the sign at the caret. */
export function listSuggestions(trigger: MentionTrigger | null, sources: MentionSources): Suggestions {
  switch (trigger?.kind) {
    case "mention":
    case "document": {
      const isDocument = trigger.kind === "document";
      const mentionCandidates = isDocument
        ? sources.getDocumentReferenceCandidates(trigger.query)
        : sources.getUserMentionCandidates(trigger.query);
      const sourceState = isDocument
        ? sources.documentReferenceCandidatesState
        : sources.userMentionCandidatesState;
      const error = sources.userMentionCandidatesError;
      return {
        ...NOTHING,
        mentionCandidates,
        // People may be known though none of them fits.
        mentionCandidatesState:
          mentionCandidates.length > 0 ? "ready" : sourceState === "ready" ? "empty" : sourceState,
        ...(!isDocument &&
          error !== null && {
            mentionCandidatesErrorMessage: failureText(error, translate("Не удалось загрузить участников")),
          }),
      };
    }
    case "slash": {
      if (!trigger.category) return { ...NOTHING, slashItems: slashRootCategories() };
      const { candidates, state } = listReferences(trigger.category, trigger.query, sources);
      const slashItems = candidates.flatMap(toSlashItem);
      return {
        ...NOTHING,
        slashItems,
        slashItemsState: state === "loading" ? "loading" : slashItems.length > 0 ? "ready" : "empty",
      };
    }
    default:
      return NOTHING;
  }
}

const slashRootCategories = (): SlashItem[] => [
  ...(isFeatureEnabled("documents-ui")
    ? [{ kind: "category" as const, id: "documents" as const, label: translate("Документы") }]
    : []),
  { kind: "category", id: "contacts", label: translate("Контакты") },
  { kind: "category", id: "relations", label: translate("Связи") },
];

function listReferences(category: SlashCategory, query: string, sources: MentionSources) {
  switch (category) {
    case "documents":
      return {
        candidates: sources.getDocumentReferenceCandidates(query),
        state: sources.documentReferenceCandidatesState,
      };
    case "contacts":
      return {
        candidates: sources.getContactReferenceCandidates(query),
        state: sources.contactReferenceCandidatesState,
      };
    case "relations":
      return {
        candidates: sources.getRelationReferenceCandidates(query),
        state: sources.relationReferenceCandidatesState,
      };
  }
}

function toSlashItem({ entityType, id, name }: MentionCandidate): SlashItem[] {
  switch (entityType) {
    case "document":
    case "contact":
    case "thread":
    case "channel-thread":
      return [{ kind: entityType, id, label: name }];
    default:
      return [];
  }
}
