import { useRef } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { MarkdownArticle } from "@/shared/ui/markdown/MarkdownArticle";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { MARKDOWN_TOOLBAR_ACTIONS, markdownEdit } from "./markdownActions";

interface MarkdownDescriptionEditorProps {
  value: string;
  onChange: (text: string) => void;
  isPreview: boolean;
}

export function MarkdownDescriptionEditor({ value, onChange, isPreview }: MarkdownDescriptionEditorProps) {
  const { t } = useI18n();
  const field = useRef<HTMLTextAreaElement>(null);

  const apply = (action: (typeof MARKDOWN_TOOLBAR_ACTIONS)[number]) => {
    const area = field.current;
    if (!area) return;
    const edit = markdownEdit(action, area.value, area.selectionStart, area.selectionEnd);
    area.focus();
    area.setSelectionRange(edit.from, edit.to);
    // The only way in that the browser's own undo takes back.
    if (!document.execCommand("insertText", false, edit.text)) {
      area.setRangeText(edit.text);
      onChange(area.value);
    }
    area.setSelectionRange(...edit.selection);
  };

  if (isPreview) {
    return value.trim() ? (
      <MarkdownArticle content={value} />
    ) : (
      <p className="text-muted-foreground italic">{t("Нет содержимого для превью")}</p>
    );
  }
  return (
    <div className="rounded-xl border border-input bg-card focus-within:focus-field">
      <div className="flex flex-wrap items-center gap-0.5 border-b p-1">
        {MARKDOWN_TOOLBAR_ACTIONS.map((action) => {
          const { label, icon: Icon, shortcut } = action;
          const name = t(label);
          return (
            <TooltipIconButton
              key={label}
              size="icon-sm"
              tooltip={shortcut ? `${name} (${shortcut.toUpperCase()})` : name}
              onClick={() => apply(action)}
              className="text-muted-foreground max-md:size-10"
            >
              <Icon aria-hidden />
            </TooltipIconButton>
          );
        })}
        <span className="ms-auto px-2 text-faint-foreground text-xs">{t("Поддерживает Markdown")}</span>
      </div>
      <textarea
        ref={field}
        value={value}
        aria-label={t("Описание")}
        placeholder={t("Описание в формате Markdown...")}
        onChange={({ target }) => onChange(target.value)}
        onKeyDown={(event) => {
          if (!event.ctrlKey && !event.metaKey) return;
          // By its place, which is the same on a Russian keyboard.
          const action = MARKDOWN_TOOLBAR_ACTIONS.find(
            ({ shortcut }) => shortcut && event.code === `Key${shortcut.toUpperCase()}`,
          );
          if (!action) return;
          event.preventDefault();
          event.stopPropagation();
          apply(action);
        }}
        className="field-sizing-content block max-h-[60vh] min-h-48 w-full resize-y bg-transparent px-3 py-2.5 text-base outline-none placeholder:text-faint-foreground md:text-sm"
      />
    </div>
  );
}
