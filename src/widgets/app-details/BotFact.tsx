import { Check, Pencil, Trash2, X } from "lucide-react";
import { type KeyboardEvent, useState } from "react";
import type { AppBot } from "@/entities/apps/botRecords";
import { installedAppsCache } from "@/entities/apps/cache";
import { deleteDigitalUser, renameDigitalUser } from "@/entities/apps/digitalUsers";
import { type TeamPlace, useTeamMutation } from "@/entities/teams/useTeamMutation";
import { ApiError } from "@/shared/lib/http/ApiError";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { appToast } from "@/shared/lib/toast";
import ConfirmDialog from "@/shared/ui/dialogs/ConfirmDialog";
import { Input } from "@/shared/ui/Input";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { botErrorText } from "./botErrorText";

const MAX_NAME_LENGTH = 100;

function refresh({ client, teamId }: TeamPlace): void {
  void installedAppsCache.refetchInstalledNow(client);
  installedAppsCache.refetchOverviewSoon(client, teamId);
}

/** The app's bot, which can be given another name or deleted. */
export function BotFact({ bot: { id, name = "" } }: { bot: AppBot }) {
  const { t } = useI18n();
  const [draft, setDraft] = useState<string | null>(null);
  const [isAsking, setAsking] = useState(false);

  const rename = useTeamMutation<string, void>({
    run: ({ teamId }, name) => renameDigitalUser(teamId, id, name),
    apply: refresh,
    onSuccess: () => setDraft(null),
    onError: (error) => appToast.error(botErrorText(error, "Не удалось переименовать бота")),
  });
  const remove = useTeamMutation<void, void>({
    run: ({ teamId }) => deleteDigitalUser(teamId, id),
    apply: refresh,
    onSuccess: () => setAsking(false),
    onError(error) {
      setAsking(false);
      // Part of it may be done already.
      if (error instanceof ApiError && error.status >= 500) {
        appToast.withAction("error", t("Не удалось удалить бота — повторите, и удаление завершится"), {
          action: { label: t("Повторить"), onClick: () => remove.mutate() },
        });
      } else appToast.error(botErrorText(error, "Не удалось удалить бота"));
    },
  });
  const isBusy = rename.isPending || remove.isPending;

  function save(): void {
    const next = draft?.trim();
    if (!next || next === name.trim()) setDraft(null);
    else rename.mutate(next);
  }
  function onKeyDown(event: KeyboardEvent): void {
    if (event.key === "Enter") save();
    if (event.key !== "Escape") return;
    event.stopPropagation();
    setDraft(null);
  }

  return (
    <div className="flex min-h-8 items-center gap-1 text-ui">
      <span className="flex-1 text-muted-foreground">{t("Бот")}</span>
      {draft === null ? (
        <>
          <span className="min-w-0 truncate">{name.trim() || t("Без имени")}</span>
          <TooltipIconButton
            size="icon-sm"
            tooltip={t("Переименовать бота")}
            disabled={isBusy}
            onClick={() => setDraft(name)}
          >
            <Pencil aria-hidden className="size-3.5 text-muted-foreground" />
          </TooltipIconButton>
          <TooltipIconButton
            size="icon-sm"
            tooltip={t("Удалить бота")}
            disabled={isBusy}
            className="-mr-1.5"
            onClick={() => setAsking(true)}
          >
            <Trash2 aria-hidden className="size-3.5 text-muted-foreground" />
          </TooltipIconButton>
        </>
      ) : (
        <>
          <Input
            autoFocus
            aria-label={t("Имя бота")}
            value={draft}
            maxLength={MAX_NAME_LENGTH}
            disabled={isBusy}
            className="h-7 w-48"
            onChange={({ target }) => setDraft(target.value)}
            onKeyDown={onKeyDown}
          />
          <TooltipIconButton size="icon-sm" tooltip={t("Сохранить")} disabled={isBusy} onClick={save}>
            <Check aria-hidden className="size-4 text-primary" />
          </TooltipIconButton>
          <TooltipIconButton
            size="icon-sm"
            tooltip={t("Отмена")}
            disabled={isBusy}
            className="-mr-1.5"
            onClick={() => setDraft(null)}
          >
            <X aria-hidden className="size-4 text-muted-foreground" />
          </TooltipIconButton>
        </>
      )}
      <ConfirmDialog
        isOpen={isAsking}
        title={t("Удалить бота?")}
        description={t(
          "Бот покинет чаты и команды: те, которыми он владеет, перейдут владельцу приложения, а личные чаты с ним удалятся у собеседников.",
        )}
        confirmLabel={remove.isPending ? t("Удаляем…") : t("Удалить")}
        isConfirmLoading={remove.isPending}
        onConfirm={() => remove.mutate()}
        onCancel={() => setAsking(false)}
      />
    </div>
  );
}
