import { type Ref, useImperativeHandle, useLayoutEffect, useRef, useState } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { followCursor } from "./followCursor";
import { VisualText } from "./VisualText";
import type { VisualEditor } from "./visualEditor";

export type EditorMode = "visual" | "markdown";

export type TextCursor = Pick<VisualEditor, "writeAtEnd">;

export interface DocumentEditorProps {
  ref?: Ref<TextCursor>;
  /** In markdown. */
  text: string;
  mode?: EditorMode;
  isReadOnly?: boolean;
  onChange: (text: string) => void;
  /** The text as it will look takes a while to open. */
  onReady?: () => void;
  /** A block by its name, or by the words it begins with. */
  scrollTo?: { blockId?: string; text?: string };
  /** Has an empty name where the text may not be changed, and the block has none yet. */
  onQuote?: (blockId: string, markdown: string) => void;
}

/** One text, written as it will look or as markdown. Loads late: the editor is as large as the rest of a page. */
export default function DocumentEditor({ mode = "visual", ...props }: DocumentEditorProps) {
  return mode === "visual" ? <VisualText {...props} /> : <MarkdownText {...props} />;
}

function MarkdownText({ ref, text, isReadOnly, onChange }: DocumentEditorProps) {
  const { t } = useI18n();
  const field = useRef<HTMLTextAreaElement>(null);
  const [first] = useState(text);
  useImperativeHandle(ref, () => ({
    writeAtEnd() {
      const end = field.current?.value.length ?? 0;
      field.current?.focus();
      field.current?.setSelectionRange(end, end);
    },
  }));
  useLayoutEffect(() => {
    const { current } = field;
    if (!current || current.value === text) return;
    const { value, selectionStart, selectionEnd } = current;
    current.value = text;
    current.setSelectionRange(
      followCursor(value, text, selectionStart),
      followCursor(value, text, selectionEnd),
    );
  }, [text]);
  return (
    <textarea
      ref={field}
      // React would put the cursor to the end with each word of others.
      defaultValue={first}
      readOnly={isReadOnly}
      aria-label={t("Текст документа")}
      spellCheck={false}
      className="field-sizing-content -mx-(--page-margin) min-h-40 grow resize-none px-(--page-margin) bg-transparent font-mono text-sm leading-6 outline-none"
      onChange={({ target }) => onChange(target.value)}
    />
  );
}
