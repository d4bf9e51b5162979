import { Bot, FileText, Users } from "lucide-react";
import { teamMembersStore } from "@/entities/team-overview/membersStore";
import type { MentionCandidate, SuggestionsState } from "@/features/text-input/composerText";
import { PresenceAvatar } from "@/features/user-card/PresenceAvatar";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Avatar } from "@/shared/ui/avatar/Avatar";
import { SuggestionList, SuggestionsLoading, SuggestionsNote } from "./SuggestionList";
import { SuggestionTile } from "./SuggestionTile";

interface MentionSuggestionListProps {
  listId: string;
  candidates: MentionCandidate[];
  state: SuggestionsState;
  errorMessage?: string;
  activeIndex: number;
  maxVisibleRows: number;
  onHighlight: (index: number) => void;
  onSelect: (candidate: MentionCandidate, index: number) => void;
}

export function MentionSuggestionList({
  candidates,
  state,
  errorMessage,
  ...list
}: MentionSuggestionListProps) {
  const { t } = useI18n();
  if (state === "loading") {
    return <SuggestionsLoading label={t("Загружаем участников…")} boneClassName="rounded-full" />;
  }
  if (state === "error") {
    return <SuggestionsNote isError text={errorMessage ?? t("Не удалось загрузить участников")} />;
  }
  if (candidates.length === 0) return <SuggestionsNote text={t("Никого не найдено")} />;
  return (
    <>
      <p role="status" className="sr-only">
        {t("Найдено {{count}} пользователей", { count: candidates.length })}
      </p>
      <SuggestionList
        {...list}
        label={t("Подсказки упоминаний")}
        items={candidates}
        keyOf={({ entityType, id }) => `${entityType}:${id}`}
        rowHeight={36}
      >
        {(candidate) => <CandidateRow candidate={candidate} />}
      </SuggestionList>
    </>
  );
}

function CandidateRow({ candidate }: { candidate: MentionCandidate }) {
  const { t } = useI18n();
  const { entityType, name, resolution } = candidate;
  const isEveryone = entityType === "all";
  return (
    <>
      <MentionCandidateAvatar candidate={candidate} />
      <span className="min-w-0 flex-1 truncate">{isEveryone ? "@all" : name}</span>
      {isEveryone && <span className="text-muted-foreground text-xs">{t("Всем участникам")}</span>}
      {resolution === "digital" && (
        <span className="flex items-center gap-1 text-muted-foreground text-xs">
          <Bot aria-hidden className="size-3.5" />
          {t("бот")}
        </span>
      )}
    </>
  );
}

function MentionCandidateAvatar({ candidate: { entityType, id, name } }: { candidate: MentionCandidate }) {
  const avatarUrl = teamMembersStore((state) => state.getAvatarUrl(id));
  switch (entityType) {
    case "document":
      return <SuggestionTile icon={FileText} />;
    case "all":
      return <SuggestionTile icon={Users} className="rounded-full" />;
    case "user":
      return <PresenceAvatar userId={id} name={name} avatarUrl={avatarUrl} size="sm" />;
    default:
      return <Avatar name={name} size="sm" />;
  }
}
