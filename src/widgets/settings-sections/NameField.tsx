/*
 * Shows the name as a button that turns into a text field when pressed. Enter or leaving the field
 * commits the text; Escape drops it. A changed name is shown at once while onSave runs, then
 * either an undo offer appears for a few seconds or, on failure, the field reopens with the
 * rejected text. Two flags carry focus between the views: takesFocus for the field, returnsFocus
 * for the button.
 */
import { LoaderCircle, Pencil } from "lucide-react";
import { type KeyboardEvent, useEffect, useRef, useState } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { CopyValueButton } from "@/shared/ui/CopyValueButton";
import { Input } from "@/shared/ui/Input";
import { NAME_MAX_LENGTH, nameProblem } from "./nameRule";

const UNDO_MS = 5000;
const COUNTER_FROM = 40;

interface NameFieldProps {
  name: string;
  onSave: (name: string) => Promise<void>;
}

/** The name, changed in its place and given back for a few seconds. */
export function NameField({ name, onSave }: NameFieldProps) {
  const { t } = useI18n();
  // Null means the button is shown. An empty string is still an edit in progress, so checks must
  // compare with null.
  const [typed, setTyped] = useState<string | null>(null);
  const [problem, setProblem] = useState<string | null>(null);
  const [saving, setSaving] = useState<string | null>(null);
  const [previous, setPrevious] = useState<string | null>(null);
  const input = useRef<HTMLInputElement>(null);
  const place = useRef<HTMLDivElement>(null);
  const [takesFocus, setTakesFocus] = useState(true);
  const returnsFocus = useRef(false);
  // While a save runs the new name stands in for the prop, which may still hold the old one.
  const shown = saving ?? name;

  useEffect(() => {
    if (previous === null) return;
    const timer = setTimeout(() => setPrevious(null), UNDO_MS);
    // The cleanup stops an old timer from cutting a newer undo offer short.
    return () => clearTimeout(timer);
  }, [previous]);

  const save = async (next: string) => {
    setPrevious(null);
    setSaving(next);
    try {
      await onSave(next);
      // The closure still holds the name shown before this save. After "Anna" becomes "Ann",
      // "Anna" is offered; undoing goes through save too, and then offers "Ann" in turn.
      setPrevious(shown);
    } catch {
      // Whoever saves tells why. Somebody may write elsewhere by now.
      setTakesFocus(place.current?.contains(document.activeElement) ?? false);
      // Reopens the field with what was typed, so a failed save loses nothing.
      setTyped(next);
    }
    setSaving(null);
  };

  const edit = (text: string | null) => {
    setTyped(text);
    setProblem(null);
  };

  const commit = (text: string) => {
    const next = text.trim();
    const found = nameProblem(next);
    if (found) {
      // The field stays open with the problem under it, and the text isn't saved.
      setProblem(found);
      input.current?.focus();
      return;
    }
    edit(null);
    // Text that differs just by outer spaces is equal after the trim and causes no request.
    if (next !== shown) void save(next);
  };

  const onKeyDown = (event: KeyboardEvent<HTMLInputElement>) => {
    // During input method composition, Enter and Escape belong to the composition and must not
    // commit or cancel.
    if ((event.key !== "Enter" && event.key !== "Escape") || event.nativeEvent.isComposing) return;
    event.preventDefault();
    event.stopPropagation();
    returnsFocus.current = true;
    if (event.key === "Enter") commit(event.currentTarget.value);
    else edit(null);
  };

  if (typed === null) {
    return (
      <div ref={place} className="max-w-full">
        <div className="flex items-center max-md:justify-center">
          <button
            type="button"
            ref={(button) => {
              // This callback is a new function on each render, so React runs it each time.
              // Clearing the flag keeps the button from taking focus again on later renders.
              if (!button || !returnsFocus.current) return;
              returnsFocus.current = false;
              button.focus();
            }}
            aria-label={t("Изменить имя")}
            aria-description={shown}
            aria-busy={saving !== null}
            onClick={() => {
              // The button is marked busy instead of disabled, so it keeps focus during a save but
              // opens no second edit.
              if (saving !== null) return;
              setPrevious(null);
              setTakesFocus(true);
              edit(shown);
            }}
            className="-mx-1.5 flex min-w-0 items-center gap-2 rounded-lg px-1.5 py-1 max-md:min-h-touch font-semibold text-xl outline-none transition-colors duration-hover hover:bg-accent focus-visible:focus-ring"
          >
            <bdi className="truncate">{shown || t("Без имени")}</bdi>
            {saving === null ? (
              <Pencil aria-hidden className="size-4 text-muted-foreground" />
            ) : (
              <LoaderCircle aria-hidden className="size-4 animate-spin text-muted-foreground" />
            )}
          </button>
          {name && (
            <CopyValueButton value={name} label={t("Скопировать имя")} className="ml-2.5 max-md:size-touch" />
          )}
        </div>
        <p role="status" className="mt-1.5 text-muted-foreground text-xs empty:hidden">
          {previous !== null && (
            <>
              {t("Сохранено")} ·{" "}
              <button
                type="button"
                onClick={() => {
                  // The undo button disappears as soon as save clears previous, so focus goes to
                  // the name button.
                  returnsFocus.current = true;
                  void save(previous);
                }}
                className="rounded-xs font-medium text-primary outline-none hover:underline focus-visible:focus-ring"
              >
                {t("Отменить", { context: "undo" })}
              </button>
            </>
          )}
        </p>
      </div>
    );
  }

  return (
    <div className="w-72 max-w-full">
      <Input
        ref={input}
        // The field stands where the name was pressed.
        autoFocus={takesFocus}
        aria-label={t("Имя")}
        aria-invalid={problem !== null}
        aria-describedby="own-name-note"
        autoComplete="off"
        spellCheck={false}
        maxLength={NAME_MAX_LENGTH}
        value={typed}
        onFocus={({ currentTarget }) => currentTarget.select()}
        onChange={({ target: { value } }) => {
          setTyped(value);
          // Rechecks while typing just after a problem has been shown, so a first attempt isn't
          // interrupted.
          if (problem) setProblem(nameProblem(value.trim()));
        }}
        onKeyDown={onKeyDown}
        onBlur={() => {
          // The user has moved elsewhere, so the name button must not pull focus back.
          returnsFocus.current = false;
          // Leaving with an invalid name discards the edit, whereas Enter keeps the field open and
          // shows the problem.
          if (nameProblem(typed.trim())) edit(null);
          else commit(typed);
        }}
        className="h-9 font-semibold text-lg max-md:h-touch md:text-lg"
      />
      <p
        id="own-name-note"
        aria-live="polite"
        className="mt-1 flex gap-3 text-muted-foreground text-xs empty:hidden"
      >
        {problem && <span className="text-destructive">{t(problem)}</span>}
        {typed.length >= COUNTER_FROM && (
          <span className={typed.length >= NAME_MAX_LENGTH ? "text-destructive" : undefined}>
            {typed.length}/{NAME_MAX_LENGTH}
          </span>
        )}
      </p>
    </div>
  );
}
