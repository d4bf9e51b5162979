import {
  Bold,
  Code,
  Heading,
  Italic,
  Link2,
  List,
  ListOrdered,
  type LucideIcon,
  Minus,
  Quote,
} from "lucide-react";

interface MarkdownAction {
  /** Russian: shown through `translate`. */
  label: string;
  icon: LucideIcon;
  /** Together with Ctrl or Cmd. */
  shortcut?: string;
  kind: "wrap" | "prefix" | "insert";
  before: string;
  after?: string;
}

export const MARKDOWN_TOOLBAR_ACTIONS: readonly MarkdownAction[] = [
  { label: "Жирный", icon: Bold, shortcut: "b", kind: "wrap", before: "**", after: "**" },
  { label: "Курсив", icon: Italic, shortcut: "i", kind: "wrap", before: "_", after: "_" },
  { label: "Заголовок", icon: Heading, kind: "prefix", before: "## " },
  { label: "Список", icon: List, kind: "prefix", before: "- " },
  { label: "Нум. список", icon: ListOrdered, kind: "prefix", before: "1. " },
  { label: "Код", icon: Code, kind: "wrap", before: "`", after: "`" },
  { label: "Цитата", icon: Quote, kind: "prefix", before: "> " },
  { label: "Ссылка", icon: Link2, shortcut: "k", kind: "wrap", before: "[", after: "](url)" },
  { label: "Разделитель", icon: Minus, kind: "insert", before: "\n---\n" },
];

/** Where the text changes, and what is selected afterwards. */
interface MarkdownEdit {
  from: number;
  to: number;
  text: string;
  selection: [start: number, end: number];
}

export function markdownEdit(
  { kind, before, after = "" }: Pick<MarkdownAction, "kind" | "before" | "after">,
  text: string,
  start: number,
  end: number,
): MarkdownEdit {
  if (kind === "insert") {
    const caret = start + before.length;
    return { from: start, to: end, text: before, selection: [caret, caret] };
  }
  if (kind === "prefix") {
    const from = text.slice(0, start).lastIndexOf("\n") + 1;
    // Whoever selects a whole line selects its break too.
    const to = end > start && text[end - 1] === "\n" ? end - 1 : end;
    const marked = markLines(text.slice(from, to).split("\n"), before);
    const caret = from + marked.length;
    return { from, to, text: marked, selection: [caret, caret] };
  }
  return {
    from: start,
    to: end,
    text: before + text.slice(start, end) + after,
    selection: [start + before.length, end + before.length],
  };
}

function markLines(lines: readonly string[], mark: string): string {
  let count = 0;
  return lines
    .map((line) => {
      if (!line.trim() && lines.length > 1) return line;
      count++;
      return (mark === "1. " ? `${count}. ` : mark) + line;
    })
    .join("\n");
}
