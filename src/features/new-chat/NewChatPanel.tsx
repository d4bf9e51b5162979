import { useQueryClient } from "@tanstack/react-query";
import { ArrowRight, NotebookPen } from "lucide-react";
import { type FormEvent, useState } from "react";
import { useOnboardingAnchorRef } from "@/entities/onboarding/anchors";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { ChoosePeople } from "@/features/choose-people/ChoosePeople";
import type { Choice } from "@/features/choose-people/choices";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsHandheld } from "@/shared/lib/platform/useIsHandheld";
import { Input } from "@/shared/ui/Input";
import { createGroupChat, MAX_GROUP_TITLE } from "./createGroupChat";
import { NewChatFooter } from "./NewChatFooter";
import { beginNotes, openKnownChat, openPersonalChat } from "./openPersonalChat";
import { useInviteByPhone } from "./useInviteByPhone";
import { useNewChatChoice } from "./useNewChatChoice";

/** A click writes to one, ticks make a group. */
export function NewChatPanel({ onDone }: { onDone: () => void }) {
  const { t } = useI18n();
  const client = useQueryClient();
  const teamId = useActiveWorkspaceId();
  const isHandheld = useIsHandheld();
  const [text, setText] = useState("");
  const [picked, setPicked] = useState<readonly Choice[]>([]);
  const [typedTitle, setTitle] = useState("");
  const [isBusy, setIsBusy] = useState(false);
  const { invite, ...invites } = useInviteByPhone();
  const choice = useNewChatChoice(teamId, text, invites);

  const title = typedTitle.trim();
  const isSelecting = picked.length > 0;
  const onlyOne = picked.length === 1 && !title ? picked[0] : undefined;
  const needsTitle = isSelecting && !onlyOne && !choice.hasOptionalTitles && !title;

  /** Closes the dialog unless there is something to mend in it. */
  const run = async (action: () => Promise<boolean>) => {
    if (isBusy) return;
    setIsBusy(true);
    const isDone = await action();
    setIsBusy(false);
    if (isDone) onDone();
  };
  const createGroup = async (people: readonly Choice[]) =>
    teamId !== null && createGroupChat(client, teamId, title, people);
  const open = async (person: Choice) => {
    if (person.kind === "contact") return invite(person.id);
    if (person.kind === "bot") {
      return (teamId !== null && openKnownChat(client, teamId, person.id)) || createGroup([person]);
    }
    await openPersonalChat(client, person.id);
    return true;
  };
  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (onlyOne) void run(() => open(onlyOne));
    else if (isSelecting && !needsTitle) void run(() => createGroup(picked));
  };

  return (
    <form
      ref={useOnboardingAnchorRef("group-chat-dialog")}
      onSubmit={submit}
      className="flex min-h-0 flex-1 flex-col"
    >
      <ChoosePeople
        mode="writeOrTick"
        text={text}
        onText={setText}
        isLoading={choice.isLoading}
        groups={choice.groups}
        chosen={picked}
        onChosen={setPicked}
        onWrite={(person) => void run(() => open(person))}
        searchField={{
          // A phone would cover half of the list with its keyboard.
          inputRef: isHandheld ? undefined : focusField,
          placeholder: t("Имя, номер телефона"),
          ariaLabel: t("Поиск собеседника"),
        }}
      >
        {isSelecting && (
          <Input
            value={typedTitle}
            maxLength={MAX_GROUP_TITLE}
            aria-label={t("Название чата")}
            placeholder={choice.hasOptionalTitles ? t("Название — необязательно") : t("Название чата")}
            onChange={({ target }) => setTitle(target.value)}
          />
        )}
      </ChoosePeople>
      {choice.isBookCut && (
        <p className="shrink-0 px-5 py-2 text-muted-foreground text-xs">
          {t("Книга большая — поиск идёт по загруженной части.")}
        </p>
      )}
      {teamId !== null && !choice.hasNotes && !isSelecting && (
        <button
          type="button"
          onClick={() => void run(() => beginNotes(client, teamId))}
          className="flex shrink-0 items-center gap-3 border-t px-5 py-2.5 text-start outline-none -outline-offset-3 hover:bg-accent focus-visible:focus-field"
        >
          <span className="flex size-8 items-center justify-center rounded-full bg-primary-soft text-primary">
            <NotebookPen aria-hidden className="size-4" />
          </span>
          <span>
            <span className="block font-medium text-sm">{t("Заметки")}</span>
            <span className="block text-muted-foreground text-xs">{t("Только вы")}</span>
          </span>
          <ArrowRight aria-hidden className="ms-auto size-4 text-faint-foreground" />
        </button>
      )}
      {isSelecting && (
        <NewChatFooter
          note={
            needsTitle
              ? t("Чату на нескольких нужно название")
              : t("Выбрано: {{count}}", { count: picked.length })
          }
          isBusy={isBusy}
          isIncomplete={needsTitle}
          cancelText={t("Сбросить")}
          onCancel={() => setPicked([])}
          submitText={onlyOne ? t("Открыть чат") : t("Создать чат")}
        />
      )}
    </form>
  );
}

const focusField = (field: HTMLInputElement | null) => field?.focus();
