import { Trash2, TriangleAlert } from "lucide-react";
import { type FormEvent, type ReactNode, useId } from "react";
import { useStreamCustomFields, useStreamStatusesQuery } from "@/entities/streams/queries";
import { isStartDateField } from "@/entities/streams/startDateField";
import { statusTint } from "@/entities/streams/statusTints";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import { DestructiveConfirmDialog } from "@/shared/ui/dialogs/DestructiveConfirmDialog";
import { Input } from "@/shared/ui/Input";
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from "@/shared/ui/Select";
import { type DeleteStreamFlow, isNameConfirmed } from "./useDeleteStreamFlow";

export interface TargetStream {
  id: string;
  title: string;
}

interface DeleteStreamDialogProps {
  removal: DeleteStreamFlow;
  /** Where the chats may go. */
  targets: readonly TargetStream[];
}

const FORM_ID = "delete-stream-form";

export function DeleteStreamDialog({ removal, targets }: DeleteStreamDialogProps) {
  const { t } = useI18n();
  const { flow, isPending, isLocked } = removal;
  const statuses = useStreamStatusesQuery(flow?.teamId, flow?.targetStreamId);
  const fields = useStreamCustomFields(flow?.teamId, flow?.streamId).filter(
    (field) => !isStartDateField(field),
  );
  if (!flow) return null;

  const { streamName, migratedCount } = flow;
  const isMoved = migratedCount !== null;
  const isPurge = !isMoved && (flow.mode === "purge" || targets.length === 0);
  const offered = (statuses.data ?? []).filter(({ enabled }) => enabled);
  // A stream may have none.
  const hasStatus = flow.targetStatusId !== null || (statuses.isSuccess && offered.length === 0);
  const canConfirm = isMoved || (isPurge ? isNameConfirmed(flow) : flow.targetStreamId !== null && hasStatus);
  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (canConfirm) removal.confirm();
  };

  const purgeDescription =
    targets.length > 0
      ? t("Команда и все её чаты будут удалены безвозвратно.")
      : t("В команде нет других команд для переноса. Чаты будут удалены вместе с командой.");
  return (
    <DestructiveConfirmDialog
      open
      title={streamName ? t("Удалить команду «{{name}}»?", { name: streamName }) : t("Удалить команду")}
      description={isPurge ? purgeDescription : t("Чаты будут перенесены в другую команду.")}
      error={flow.error}
      confirmLabel={t("Удалить команду")}
      pendingLabel={flow.phase === "migrating" ? t("Переносим чаты…") : t("Удаляем команду…")}
      confirmDisabled={!canConfirm}
      isPending={isPending}
      formId={FORM_ID}
      onClose={removal.close}
      body={
        <form id={FORM_ID} onSubmit={submit} className="flex flex-col gap-3 px-4 pb-3">
          {isPurge ? (
            <PurgeFields removal={removal} streamName={streamName} hasTargets={targets.length > 0} />
          ) : (
            <>
              <Choice
                label={t("Перенести в команду")}
                placeholder={t("Выберите команду…")}
                options={targets.map(({ id, title }) => ({ id, name: title }))}
                value={flow.targetStreamId}
                disabled={isLocked}
                onChange={removal.setTargetStream}
              />
              <Choice
                label={t("Статус в новой команде")}
                placeholder={statusPlaceholder(flow.targetStreamId, statuses.isLoading)}
                options={offered}
                value={flow.targetStatusId}
                disabled={isLocked || offered.length === 0}
                onChange={removal.setTargetStatus}
              />
              {isMoved ? (
                <p className="text-muted-foreground text-ui">
                  {t("Чаты уже перенесены. Осталось удалить команду.")}
                </p>
              ) : (
                <>
                  {fields.length > 0 && (
                    <p className="wrap-anywhere text-muted-foreground text-ui">
                      {t("Значения полей этой команды не переносятся и будут удалены: {{fields}}.", {
                        fields: fields.map(({ name }) => name).join(", "),
                      })}
                    </p>
                  )}
                  <Button
                    variant="link"
                    size="sm"
                    disabled={isPending}
                    onClick={() => removal.setMode("purge")}
                    className="self-end px-0 text-destructive max-md:h-touch"
                  >
                    <Trash2 />
                    {t("Удалить без переноса чатов")}
                  </Button>
                </>
              )}
            </>
          )}
        </form>
      }
    />
  );

  function statusPlaceholder(targetId: string | null, isLoading: boolean): string {
    if (targetId === null) return t("Сначала выберите команду");
    return isLoading ? t("Загрузка статусов…") : t("Выберите статус…");
  }
}

interface PurgeFieldsProps {
  removal: DeleteStreamFlow;
  streamName: string;
  hasTargets: boolean;
}

function PurgeFields({ removal, streamName, hasTargets }: PurgeFieldsProps) {
  const { t } = useI18n();
  const { flow, isPending } = removal;
  const id = "delete-stream-confirm-name";
  if (!flow) return null;
  return (
    <>
      <p className="flex gap-2 rounded-lg bg-destructive-soft p-3 text-destructive text-ui">
        <TriangleAlert aria-hidden className="size-4 shrink-0" />
        {t("Все чаты команды будут удалены без возможности восстановления.")}
      </p>
      <label htmlFor={id} className="wrap-anywhere text-ui">
        {t("Для подтверждения введите название команды:")} <b className="font-semibold">{streamName}</b>
      </label>
      <Input
        id={id}
        value={flow.confirmName}
        placeholder={streamName}
        autoComplete="off"
        disabled={isPending}
        aria-invalid={(flow.confirmName !== "" && !isNameConfirmed(flow)) || undefined}
        onChange={({ target }) => removal.setConfirmName(target.value)}
      />
      {hasTargets && (
        <Button
          variant="link"
          size="sm"
          disabled={isPending}
          onClick={() => removal.setMode("migrate")}
          className="self-start px-0 max-md:h-touch"
        >
          {t("← Перенести чаты вместо удаления")}
        </Button>
      )}
    </>
  );
}

interface ChoiceProps {
  label: ReactNode;
  placeholder: string;
  options: readonly { id: string; name: string; color?: string | null }[];
  value: string | null;
  disabled: boolean;
  onChange: (id: string | null) => void;
}

function Choice({ label, placeholder, options, value, disabled, onChange }: ChoiceProps) {
  const labelId = useId();
  const items = options.map(({ id, name }) => ({ value: id, label: name }));
  return (
    <div className="flex flex-col gap-1.5">
      <span id={labelId} className="text-muted-foreground text-ui">
        {label}
      </span>
      <Select items={items} value={value} disabled={disabled} onValueChange={onChange}>
        <SelectTrigger aria-labelledby={labelId} className="w-full">
          <SelectValue placeholder={placeholder} />
        </SelectTrigger>
        <SelectContent>
          {options.map(({ id, name, color }) => (
            <SelectItem key={id} value={id}>
              {color !== undefined && (
                <span
                  aria-hidden
                  style={{ background: statusTint(color, 1) }}
                  className="size-2 shrink-0 rounded-full"
                />
              )}
              {name}
            </SelectItem>
          ))}
        </SelectContent>
      </Select>
    </div>
  );
}
