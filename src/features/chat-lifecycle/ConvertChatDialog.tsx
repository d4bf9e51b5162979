import { useMutation } from "@tanstack/react-query";
import { type FormEvent, type ReactNode, useId, useState } from "react";
import { convertChatToStream, isServerOrInternalFailure } from "@/entities/chats/api";
import { useChatConversionStore } from "@/entities/chats/conversionStore";
import { conversionErrorText } from "@/entities/chats/texts";
import { isOverviewStreamAdmin } from "@/entities/streams/access";
import { useStreamStatusesQuery } from "@/entities/streams/queries";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import type { TeamOverviewSnapshot } from "@/entities/team-overview/records";
import { isAbortError } from "@/shared/lib/async/abort";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { OWN_ERROR_MUTATION } from "@/shared/lib/query/ownErrorMutation";
import { appToast } from "@/shared/lib/toast";
import { Button } from "@/shared/ui/Button";
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogTitle } from "@/shared/ui/Dialog";
import { Input } from "@/shared/ui/Input";
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from "@/shared/ui/Select";

interface ConvertChatDialogProps {
  teamId: string;
  chatId: string;
  /** Null while the chat is called by its people: a chat of a stream needs a name. */
  customTitle: string | null;
  isOpen: boolean;
  onClose: () => void;
}

const MAX_TITLE = 255;
const MAX_RETRIES = 2;

/** Makes a chat one of a stream. Whoever has it open follows it there. */
export default function ConvertChatDialog({ isOpen, onClose, ...chat }: ConvertChatDialogProps) {
  const [isPending, setIsPending] = useState(false);
  const { t } = useI18n();
  return (
    <Dialog open={isOpen} onOpenChange={(open) => !open && !isPending && onClose()}>
      <DialogContent showCloseButton={!isPending} className="sm:max-w-md">
        <div className="flex flex-col gap-1">
          <DialogTitle>{t("Перенести в команду")}</DialogTitle>
          <DialogDescription>
            {t(
              "Вся переписка, вложения и документы переедут в команду, а прежний чат исчезнет у всех участников.",
            )}
          </DialogDescription>
        </div>
        <ConversionForm {...chat} onPendingChange={setIsPending} onClose={onClose} />
      </DialogContent>
    </Dialog>
  );
}

interface ConversionFormProps extends Omit<ConvertChatDialogProps, "isOpen"> {
  onPendingChange: (isPending: boolean) => void;
}

function ConversionForm({ teamId, chatId, customTitle, onPendingChange, onClose }: ConversionFormProps) {
  const { t } = useI18n();
  const titleId = useId();
  const streams = useTeamOverviewSelect(teamId, selectStreams).data ?? [];
  const [streamId, setStreamId] = useState<string | null>(null);
  const [chosenStatusId, setChosenStatusId] = useState<string | null>(null);
  const [title, setTitle] = useState(customTitle ?? "");
  const stream = streams.find(({ id }) => id === streamId);
  const statuses = (useStreamStatusesQuery(teamId, streamId).data ?? []).filter(({ enabled }) => enabled);
  const statusId = chosenStatusId ?? statuses[0]?.id ?? null;

  const { mutate, isPending, error } = useMutation({
    ...OWN_ERROR_MUTATION,
    mutationFn: (streamId: string) =>
      convertChatToStream(teamId, chatId, {
        stream_id: streamId,
        ...(title.trim() && { title: title.trim() }),
        ...(statusId && { status_id: statusId }),
      }),
    retry: (failures, error) => failures < MAX_RETRIES && isServerOrInternalFailure(error),
    retryDelay: (failures) => (failures + 1) * 1000,
    onMutate: () => onPendingChange(true),
    onSettled: () => onPendingChange(false),
    onSuccess(place) {
      useChatConversionStore.getState().markConverted(chatId, place);
      onClose();
      appToast.success(t("Чат перенесён в команду"));
    },
  });
  const canSubmit = !isPending && streamId !== null && (customTitle !== null || title.trim() !== "");
  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (canSubmit) mutate(streamId);
  };

  return (
    <form onSubmit={submit} className="flex flex-col gap-4">
      <fieldset
        disabled={isPending}
        className="grid min-w-0 grid-cols-[auto_minmax(0,1fr)] items-center gap-3"
      >
        <Field label={t("Команда")}>
          <Select
            items={streams.map(({ id, title }) => ({ value: id, label: title }))}
            value={streamId}
            disabled={isPending}
            onValueChange={(id) => {
              setStreamId(id);
              setChosenStatusId(null);
            }}
          >
            <SelectTrigger aria-label={t("Команда")} className="w-full">
              <SelectValue placeholder={t("Выберите команду")} />
            </SelectTrigger>
            <SelectContent>
              {streams.map(({ id, title }) => (
                <SelectItem key={id} value={id}>
                  {title}
                </SelectItem>
              ))}
            </SelectContent>
          </Select>
        </Field>
        <Field label={t("Статус")}>
          <Select
            items={statuses.map(({ id, name }) => ({ value: id, label: name }))}
            value={statusId}
            disabled={isPending || statuses.length === 0}
            onValueChange={setChosenStatusId}
          >
            <SelectTrigger aria-label={t("Статус")} className="w-full">
              <SelectValue placeholder={streamId ? t("Статус") : t("Сначала команда")} />
            </SelectTrigger>
            <SelectContent>
              {statuses.map(({ id, name }) => (
                <SelectItem key={id} value={id}>
                  {name}
                </SelectItem>
              ))}
            </SelectContent>
          </Select>
        </Field>
        <Field label={t("Название")} htmlFor={titleId}>
          <Input
            id={titleId}
            value={title}
            maxLength={MAX_TITLE}
            autoComplete="off"
            placeholder={customTitle === null ? t("Название чата") : t("Как у чата")}
            onChange={({ target }) => setTitle(target.value)}
          />
        </Field>
      </fieldset>
      <div className="flex flex-col gap-2 rounded-lg bg-muted p-3 text-muted-foreground text-xs">
        <p>
          {t(
            "Чат увидят участники команды, у которых есть к нему доступ, — со всей перепиской. Приглашённые без истории тоже увидят её целиком.",
          )}
        </p>
        {stream && (
          <>
            <p>
              {t(
                "Участники чата, которых нет в команде, станут гостями чата: увидят этот чат, но не команду и не другие её чаты.",
              )}{" "}
              {t("Новые сообщения они увидят, только если над полем ввода выбрано «Всем».")}
            </p>
            <p>
              {stream.isAdmin
                ? t("Приложения чата, которых нет в команде, станут её участниками.")
                : t(
                    "Если в чате есть приложение не из команды, перенести не получится: добавить его в команду может только администратор команды.",
                  )}
            </p>
          </>
        )}
      </div>
      {error && !isPending && !isAbortError(error) && (
        <p role="alert" className="text-destructive text-xs">
          {conversionErrorText(error, t("Не удалось перенести чат в команду"))}
        </p>
      )}
      <DialogFooter>
        <Button variant="ghost" disabled={isPending} onClick={onClose}>
          {t("Отмена")}
        </Button>
        <Button type="submit" disabled={!canSubmit} aria-busy={isPending}>
          {t("Превратить")}
        </Button>
      </DialogFooter>
    </form>
  );
}

function Field({ label, htmlFor, children }: { label: string; htmlFor?: string; children: ReactNode }) {
  return (
    <>
      <label htmlFor={htmlFor} className="text-muted-foreground text-ui">
        {label}
      </label>
      {children}
    </>
  );
}

const selectStreams = ({ streams }: TeamOverviewSnapshot) =>
  streams
    .filter((stream) => !stream.isSystem)
    .map((stream) => ({
      id: String(stream.id),
      title: stream.title,
      isAdmin: isOverviewStreamAdmin(stream),
    }));
