import { type FormEvent, useId, useRef, useState } from "react";
import { ChoosePeople } from "@/features/choose-people/ChoosePeople";
import type { Choice, PeopleListProps } from "@/features/choose-people/choices";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Input } from "@/shared/ui/Input";
import { MAX_GROUP_TITLE } from "./createGroupChat";
import { NewChatFooter } from "./NewChatFooter";

interface GroupPanelProps extends Pick<PeopleListProps, "text" | "onText" | "isLoading" | "groups"> {
  hasOptionalTitles: boolean;
  /** Says what becomes of a group of nobody. */
  emptyNote: string;
  /** Whether the group is there; a failure has been told already. */
  create(title: string, people: readonly Choice[]): Promise<boolean>;
  onDone(): void;
}

/** A new group by its name and its people. */
export function GroupPanel({ hasOptionalTitles, emptyNote, create, onDone, ...people }: GroupPanelProps) {
  const { t } = useI18n();
  const errorId = useId();
  const titleField = useRef<HTMLInputElement>(null);
  const [typedTitle, setTitle] = useState("");
  const [isTitleMissing, setIsTitleMissing] = useState(false);
  const [picked, setPicked] = useState<readonly Choice[]>([]);
  const [isCreating, setIsCreating] = useState(false);

  const submit = async (event: FormEvent) => {
    event.preventDefault();
    if (isCreating) return;
    const title = typedTitle.trim();
    if (!title && !hasOptionalTitles) {
      setIsTitleMissing(true);
      titleField.current?.focus();
      return;
    }
    setIsCreating(true);
    const isDone = await create(title, picked);
    setIsCreating(false);
    if (isDone) onDone();
  };

  return (
    <form noValidate onSubmit={submit} className="flex min-h-0 flex-1 flex-col">
      <div className="flex shrink-0 flex-col gap-2 px-4 pt-3">
        <Input
          ref={titleField}
          autoFocus
          value={typedTitle}
          maxLength={MAX_GROUP_TITLE}
          required={!hasOptionalTitles}
          aria-label={t("Название группы")}
          aria-invalid={isTitleMissing}
          aria-describedby={isTitleMissing ? errorId : undefined}
          placeholder={hasOptionalTitles ? t("Название — необязательно") : t("Название группы")}
          onChange={({ target }) => {
            setTitle(target.value);
            setIsTitleMissing(false);
          }}
        />
        {isTitleMissing && (
          <p id={errorId} role="alert" className="text-destructive text-xs">
            {t("Введите название группы")}
          </p>
        )}
      </div>
      <ChoosePeople
        mode="writeOrTick"
        {...people}
        chosen={picked}
        onChosen={setPicked}
        searchField={{
          placeholder: picked.length > 0 ? t("Добавить ещё…") : t("Найти участников"),
          ariaLabel: t("Поиск участников"),
        }}
      />
      {picked.length === 0 && <p className="shrink-0 px-4 py-2 text-muted-foreground text-xs">{emptyNote}</p>}
      <NewChatFooter
        note={picked.length > 0 ? t("Выбрано: {{count}}", { count: picked.length }) : t("Без участников")}
        isBusy={isCreating}
        cancelText={t("Отмена")}
        onCancel={onDone}
        submitText={t("Создать группу")}
      />
    </form>
  );
}
