/*
 * Lists the filters saved for a stream and lets one apply, rename, delete or create them. Saved
 * filters are in wire form while the editor holds conditions, so applying one converts it to
 * conditions and saving converts the conditions back. One piece of state, named, tells which row
 * shows the name form or that the form for a new filter is open, so two forms are not open at
 * once. The form shows the error of the mutation it is given, and stays open until that mutation
 * succeeds or one cancels.
 */
import { Bookmark, Check, LoaderCircle, Pencil, Plus, Trash2 } from "lucide-react";
import { type FormEvent, useState } from "react";
import { type SavedFilter, useSavedFilterMutations } from "@/entities/stream-filters/savedFilters";
import { savedFilterErrorText } from "@/entities/stream-filters/texts";
import type { StreamFiltersApi } from "@/entities/stream-filters/useStreamFilters";
import { savedFilterToConditions, streamFiltersToWire } from "@/entities/stream-filters/wireConditions";
import { filtersSignature } from "@/entities/streams/filtersSignature";
import type { CustomFieldDefinition } from "@/entities/streams/records";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { appToast } from "@/shared/lib/toast";
import { Input } from "@/shared/ui/Input";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";

interface SavedFiltersSectionProps {
  teamId: string;
  streamId: string;
  saved: readonly SavedFilter[];
  filtersApi: StreamFiltersApi;
  customFields: readonly CustomFieldDefinition[];
}

/**
 * Shares the named state with the ids of saved filters, so it must not equal any of them.
 */
const NEW = "new";

/** The filters that the stream keeps under a name. */
export function SavedFiltersSection({
  teamId,
  streamId,
  saved,
  filtersApi,
  customFields,
}: SavedFiltersSectionProps) {
  const { t } = useI18n();
  const { create, rename, remove } = useSavedFilterMutations(teamId, streamId);
  /** The id of the filter that gets a name. */
  const [named, setNamed] = useState<string | null>(null);

  // The enabled flag is fixed to true, so comparing and saving don't depend on whether filtering
  // is switched on in the editor.
  const toWire = (conditions: typeof filtersApi.filters.conditions) =>
    streamFiltersToWire({ enabled: true, conditions }, streamId);
  const current = toWire(filtersApi.filters.conditions);
  const currentSignature = filtersSignature(current);
  // Compared as it would be applied: the service knows several ways to write the same.
  const isCurrent = ({ filter }: SavedFilter) =>
    current.length > 0 &&
    filtersSignature(toWire(savedFilterToConditions(filter, customFields))) === currentSignature;
  // Saving is offered only for conditions that no saved filter already stands for. If two saved
  // filters mean the same, both rows show as pressed, and the button stays away.
  const canSave = current.length > 0 && !saved.some(isCurrent);

  // Errors of a mutation outlive the form that showed them. Without these resets a rename that
  // failed and was cancelled would greet the next form with its old message.
  const startNaming = (id: string) => {
    create.reset();
    rename.reset();
    setNamed(id);
  };
  const stopNaming = () => setNamed(null);

  // An open form for a new filter keeps the section drawn even when the conditions are cleared
  // meanwhile, so the typed name isn't lost. Submitting then does nothing, because there is no
  // filter to save.
  if (saved.length === 0 && !canSave && named !== NEW) return null;
  return (
    <section className="mt-1.5 border-t pt-1.5">
      {saved.length > 0 && (
        <>
          <h3 className="px-2 py-1.5 font-medium text-muted-foreground text-xs">{t("Сохранённые")}</h3>
          <ul>
            {saved.map((filter) => {
              const { id, name } = filter;
              // The form takes the place of the row, so the row's own buttons can't be pressed
              // while it is renamed.
              if (id === named) {
                return (
                  <li key={id}>
                    <NameForm
                      initialName={name}
                      request={rename}
                      onSubmit={(next) => rename.mutate({ id, name: next }, { onSuccess: stopNaming })}
                      onCancel={stopNaming}
                    />
                  </li>
                );
              }
              // A click on the name replaces the conditions in the editor rather than adding to
              // them. The rows share one delete mutation, so a pending delete disables the delete
              // button of each row, and a failure goes to a toast because the row has no place for
              // a message.
              return (
                <li key={id} className="group/row flex h-8 items-center rounded-md pe-0.5 hover:bg-accent">
                  <button
                    type="button"
                    aria-pressed={isCurrent(filter)}
                    onClick={() =>
                      filtersApi.replaceConditions(savedFilterToConditions(filter.filter, customFields))
                    }
                    className="flex h-full min-w-0 flex-1 items-center gap-2 rounded-md px-2 text-start text-sm outline-none focus-visible:focus-ring-inside aria-pressed:font-medium aria-pressed:text-primary"
                  >
                    <Bookmark
                      aria-hidden
                      className={mergeClassNames(
                        "size-4 shrink-0",
                        !isCurrent(filter) && "text-muted-foreground",
                      )}
                    />
                    <span className="truncate">{name}</span>
                  </button>
                  <TooltipIconButton
                    size="icon-sm"
                    tooltip={t("Переименовать «{{name}}»", { name })}
                    onClick={() => startNaming(id)}
                    className="row-action text-muted-foreground"
                  >
                    <Pencil aria-hidden className="size-3.5" />
                  </TooltipIconButton>
                  <TooltipIconButton
                    size="icon-sm"
                    tooltip={t("Удалить «{{name}}»", { name })}
                    disabled={remove.isPending}
                    onClick={() =>
                      remove.mutate(id, { onError: (error) => appToast.error(savedFilterErrorText(error)) })
                    }
                    className="row-action text-muted-foreground"
                  >
                    <Trash2 aria-hidden className="size-3.5" />
                  </TooltipIconButton>
                </li>
              );
            })}
          </ul>
        </>
      )}
      {named === NEW && (
        <NameForm
          initialName=""
          request={create}
          onSubmit={(name) =>
            current.length > 0 &&
            create.mutate(
              { name, filter: current },
              {
                // Runs only after success: a failed request leaves the form open with the typed
                // name and the error beside it.
                onSuccess() {
                  stopNaming();
                  appToast.success(t("Фильтр «{{name}}» сохранён", { name }));
                },
              },
            )
          }
          onCancel={stopNaming}
        />
      )}
      {named !== NEW && canSave && (
        <button
          type="button"
          onClick={() => startNaming(NEW)}
          className="mt-0.5 flex h-8 w-full items-center gap-2 rounded-md px-2 font-medium text-primary text-sm outline-none hover:bg-accent focus-visible:focus-ring-inside"
        >
          <Plus aria-hidden className="size-4" />
          {t("Сохранить как фильтр")}
        </button>
      )}
    </section>
  );
}

/**
 * Checked on the trimmed name, while the field itself takes up to 80 characters. A pasted name of
 * 70 characters therefore stays whole and gets a message, instead of being cut at 64 without a
 * word.
 */
const MAX_NAME_LENGTH = 64;

interface NameFormProps {
  initialName: string;
  /**
   * The part of a mutation that the form needs, so that both create and rename fit.
   */
  request: { isPending: boolean; error: Error | null; reset(): void };
  onSubmit: (name: string) => void;
  onCancel: () => void;
}

function NameForm({ initialName, request, onSubmit, onCancel }: NameFormProps) {
  const { t } = useI18n();
  // The initial name counts only when the form appears; later changes to it don't overwrite what
  // is being typed.
  const [typed, setTyped] = useState(initialName);
  const name = typed.trim();
  const isTooLong = name.length > MAX_NAME_LENGTH;
  // A name that is too long hides the error of the last request, since that error was about
  // another name.
  const problem = isTooLong
    ? t("Название длиннее 64 символов")
    : request.error && savedFilterErrorText(request.error);
  // Blanks alone don't make a name, and a second submit is dropped while the first is still under
  // way. An unchanged name passes and is sent again.
  const isReady = name !== "" && !isTooLong && !request.isPending;
  const submit = (event: FormEvent) => {
    // Without this the browser would send the form itself and load the page anew.
    event.preventDefault();
    if (isReady) onSubmit(name);
  };
  return (
    <form onSubmit={submit} className="px-2 py-0.5">
      <div className="flex items-center gap-1">
        <Input
          autoFocus
          value={typed}
          maxLength={80}
          placeholder={t("Название фильтра")}
          aria-label={t("Название фильтра")}
          aria-invalid={Boolean(problem)}
          onChange={(event) => {
            setTyped(event.target.value);
            // The error belongs to the name that was sent, so it goes with the first change to the
            // text.
            request.reset();
          }}
          onKeyDown={(event) => {
            if (event.key !== "Escape") return;
            // The popover stays open.
            event.stopPropagation();
            onCancel();
          }}
        />
        <TooltipIconButton type="submit" tooltip={t("Сохранить")} disabled={!isReady}>
          {request.isPending ? <LoaderCircle aria-hidden className="animate-spin" /> : <Check aria-hidden />}
        </TooltipIconButton>
      </div>
      {problem && (
        <p role="alert" className="py-1 text-destructive text-xs">
          {problem}
        </p>
      )}
    </form>
  );
}
