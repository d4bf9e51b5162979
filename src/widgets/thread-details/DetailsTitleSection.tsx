import { Type } from "lucide-react";
import { useRef, useState } from "react";
import { isGroupChat, isPersonalChat } from "@/entities/threads/kinds";
import { useThreadTitleMutation } from "@/entities/threads/useThreadTitleMutation";
import { useThreadCallbacks } from "@/features/conversation/threadCallbacks";
import { useThreadData } from "@/features/conversation/threadData";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { PanelSectionHeader } from "@/shared/ui/PanelSectionHeader";
import { Textarea } from "@/shared/ui/Textarea";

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
  const isElsewhere = isPersonalChat(thread) || isGroupChat(thread);
  if (isElsewhere || canManageThread === false) return null;

  const commit = () => {
    const title = collapseTitleWhitespace(draft ?? "");
    if (title && title !== name.trim() && title !== before.current) save(title);
    setDraft(null);
  };
  return (
    <section tabIndex={-1} aria-label={t("Название")} className="outline-none">
      <PanelSectionHeader icon={Type} title={t("Название")} />
      <Textarea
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
          if (event.key !== "Enter" || event.nativeEvent.isComposing) return;
          event.preventDefault();
          // Leaving the field saves it; the focus stays in the details.
          event.currentTarget.closest("section")?.focus();
        }}
        onBlur={commit}
      />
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
