import { Type } from "lucide-react";
import { useRef, useState } from "react";
import { flushSync } from "react-dom";
import { isGroupChat, isPersonalChat } from "@/entities/threads/kinds";
import { useThreadTitleMutation } from "@/entities/threads/useThreadTitleMutation";
import { useThreadCallbacks } from "@/features/conversation/threadCallbacks";
import { useThreadData } from "@/features/conversation/threadData";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { PanelSectionHeader } from "@/shared/ui/PanelSectionHeader";
import { Textarea } from "@/shared/ui/Textarea";
import { keepRefusedTitle } from "./keepRefusedTitle";

/** The title of a chat that has no photo above it. */
export function DetailsTitleSection() {
  const { t } = useI18n();
  const thread = useThreadData(({ about }) => about);
  const { canManageThread } = useThreadCallbacks();
  const { teamId, id: threadId, resource, streamId, name } = thread;
  const { save, error } = useThreadTitleMutation({ teamId, threadId, resource, streamId });
  const [draft, setDraft] = useState<string | null>(null);
  /** What the first letter was typed upon: whoever takes it away again must not undo a new name of somebody else's. */
  const before = useRef("");
  const field = useRef<HTMLTextAreaElement>(null);
  const isElsewhere = isPersonalChat(thread) || isGroupChat(thread);
  if (isElsewhere || canManageThread === false) return null;

  const commit = async () => {
    const title = collapseTitleWhitespace(draft ?? "");
    setDraft(null);
    if (!title || title === name.trim() || title === before.current) return;
    const refusal = await save(title);
    if (refusal !== null) {
      keepRefusedTitle(field.current, refusal, () => setDraft((typedSince) => typedSince ?? title));
    }
  };
  return (
    <section tabIndex={-1} aria-label={t("Название")} className="outline-none">
      {/* biome-ignore lint/a11y/noLabelWithoutControl: the field is the control */}
      <label className="block">
        <PanelSectionHeader icon={Type} title={t("Название")} />
        <Textarea
          ref={field}
          rows={1}
          maxLength={255}
          value={draft ?? name}
          aria-label={t("Название чата")}
          aria-invalid={error ? true : undefined}
          className="min-h-9 font-medium"
          onChange={({ target }) => {
            if (draft === null) before.current = name.trim();
            setDraft(target.value);
          }}
          onKeyDown={(event) => {
            if (event.nativeEvent.isComposing || (event.key !== "Enter" && event.key !== "Escape")) return;
            event.preventDefault();
            // Escape would close the details.
            event.stopPropagation();
            if (event.key === "Escape") flushSync(() => setDraft(null));
            // Leaving the field saves it; the focus stays in the details.
            event.currentTarget.closest("section")?.focus();
          }}
          onBlur={() => void commit()}
        />
      </label>
      {error && (
        <p role="alert" className="mt-1 text-destructive text-xs">
          {t("Не сохранилось: {{error}}", { error })}
        </p>
      )}
    </section>
  );
}

/** Titles are one line, also when they were pasted as several. */
const collapseTitleWhitespace = (text: string) => text.trim().replace(/\s*[\r\n]+\s*/g, " ");
