/*
 * Switches between a name and an input, and saves when the input loses its focus. Enter and Escape
 * only note how the editing ended and then blur the field, so every way out runs through commit. A
 * save is followed by an offer to undo it, shown once the mutation is no longer pending; a refusal
 * brings the typed text back into the input.
 */
import { Pencil } from "lucide-react";
import { type KeyboardEvent, useEffect, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import { keepRefusedTitle } from "./keepRefusedTitle";

const UNDO_MS = 5000;

interface EditableTitleProps {
  name: string;
  /** Only where there may be none. Null: it is called by its people. */
  customTitle?: string | null;
  /** Of the field. */
  label: string;
  canEdit: boolean;
  subtitle: string;
  /** Tells why it was refused, or null. */
  save(title: string | null): Promise<string | null>;
  isPending: boolean;
  error: string | null;
}

/** The name above the details, with what stands under it. */
export function EditableTitle({
  name,
  customTitle,
  label,
  canEdit,
  subtitle,
  save,
  isPending,
  error,
}: EditableTitleProps) {
  const { t } = useI18n();
  // Undefined means that a title is required; null means that there may be none and there is none
  // now.
  const canBeUntitled = customTitle !== undefined;
  const before = canBeUntitled ? customTitle : name;
  // Null while not editing; an empty string is an open, empty input.
  const [text, setText] = useState<string | null>(null);
  const [undo, setUndo] = useState<{ title: string | null } | null>(null);
  /** Somebody else may rename the group meanwhile: what wasn't changed here must not undo that. */
  const offered = useRef<string | null>(undefined);
  const place = useRef<HTMLDivElement>(null);
  const field = useRef<HTMLInputElement>(null);
  // Stays null when the focus left by a click elsewhere: the text is still saved, but the focus
  // isn't pulled back.
  const end = useRef<"cancel" | "commit" | null>(null);
  // The 5000 ms run from the moment the undo is set, not from the answer of the server; a newer
  // undo clears the old timer and starts its own.
  useEffect(() => {
    if (!undo) return;
    const timer = setTimeout(() => setUndo(null), UNDO_MS);
    return () => clearTimeout(timer);
  }, [undo]);

  const isUndoOffered = undo !== null && !isPending;

  const startEditing = () => {
    end.current = null;
    setUndo(null);
    offered.current = before;
    // The input must be in the DOM before the next line can select its text, so the render can't
    // wait.
    flushSync(() => setText(before ?? ""));
    field.current?.select();
  };
  const submit = async (title: string | null) => {
    const refusal = await save(title);
    if (refusal === null) return;
    // Gets the surrounding element, because the input is already unmounted when the answer
    // arrives.
    keepRefusedTitle(place.current, refusal, () => {
      // Whoever writes elsewhere by now isn't called back.
      const isStillHere = place.current?.contains(document.activeElement);
      // No typed title equals undefined, so the refused one can be sent again without a change.
      offered.current = undefined;
      setUndo(null);
      // If editing was begun again meanwhile, the newer text wins over the refused title.
      flushSync(() => setText((typedSince) => typedSince ?? title ?? ""));
      if (isStillHere) field.current?.focus();
    });
  };
  const commit = () => {
    // Blank text becomes null: it clears the title where there may be none, and counts as
    // unchanged where one is required.
    const typed = text?.trim() || null;
    setText(null);
    const isChanged = canBeUntitled ? typed !== before : typed !== null && typed !== name.trim();
    // Opened with "A", renamed by a colleague to "B", left untouched: "A" differs from the current
    // "B", yet equals what was offered, so nothing is sent.
    if (end.current === "cancel" || !isChanged || typed === offered.current) return;
    void submit(typed);
    // Keeps the title that stood before this save, null included, so undoing can also take a title
    // away.
    setUndo({ title: before });
  };
  const endByKey = (event: KeyboardEvent<HTMLInputElement>) => {
    // Enter during composition confirms the characters of an input method and must not end the
    // editing.
    if (event.nativeEvent.isComposing || (event.key !== "Enter" && event.key !== "Escape")) return;
    event.preventDefault();
    event.stopPropagation();
    // Has to be set before the blur, which runs commit synchronously.
    end.current = event.key === "Escape" ? "cancel" : "commit";
    event.currentTarget.blur();
  };
  // Runs when the button is mounted in place of the input; after Enter or Escape the focus would
  // otherwise be lost with the field.
  const takeFocusBack = (button: HTMLButtonElement | null) => {
    if (end.current) button?.focus();
    end.current = null;
  };

  return (
    <div
      ref={place}
      className="mt-3 flex w-full min-w-0 flex-col items-center text-center text-muted-foreground text-xs"
    >
      {text !== null ? (
        <>
          <input
            ref={field}
            value={text}
            maxLength={255}
            placeholder={canBeUntitled ? name : undefined}
            aria-label={label}
            onChange={({ target }) => setText(target.value)}
            onKeyDown={endByKey}
            onBlur={commit}
            className="w-full rounded-sm bg-transparent text-center font-semibold text-foreground text-lg leading-6 outline-none placeholder:text-faint-foreground focus-visible:focus-field"
          />
          <p className="mt-1">
            {t("Enter — сохранить")} · {t("Esc — отмена")}
          </p>
          {canBeUntitled && text === "" && <p>{t("Без названия чат называется по участникам.")}</p>}
        </>
      ) : canEdit ? (
        <button
          ref={takeFocusBack}
          type="button"
          title={t("Изменить название")}
          onClick={startEditing}
          className="flex max-w-full items-center gap-1.5 rounded-sm text-foreground outline-none focus-visible:focus-ring max-md:min-h-touch"
        >
          <bdi className="truncate font-semibold text-lg leading-6">{name}</bdi>
          <Pencil aria-hidden className="size-3.5 shrink-0 text-faint-foreground" />
        </button>
      ) : (
        <h2 title={name} className="max-w-full truncate font-semibold text-foreground text-lg leading-6">
          {name}
        </h2>
      )}
      {/* One line under the name tells all in turn, so that the list below stays where it is. */}
      {text === null && !error && !isUndoOffered && <p className="mt-1">{subtitle}</p>}
      <div role="status">
        {error ? (
          <p className="mt-1 text-destructive">{t("Не сохранилось: {{error}}", { error })}</p>
        ) : (
          isUndoOffered && (
            <p className="mt-1">
              {t("Сохранено")} ·{" "}
              <Button
                variant="link"
                size="sm"
                className="h-auto px-0 text-xs"
                onClick={() => {
                  end.current = "commit";
                  void submit(undo.title);
                  // The undo itself offers no further undo.
                  setUndo(null);
                }}
              >
                {t("Отменить")}
              </Button>
            </p>
          )
        )}
      </div>
    </div>
  );
}
