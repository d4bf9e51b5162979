/*
 * Draws a text of a card as Markdown cut down to paragraphs and inline formatting. The parsed tree
 * is flattened first: kept tags stay, cells and line-like tags become words on lines of their own,
 * and other tags give way to their children. The result is then drawn with own elements for links
 * and code. A text that parses to nothing is shown as it is.
 */
import { memo } from "react";
import { drawMarkdown, type MarkdownElements } from "@/shared/ui/markdown/drawMarkdown";
import { type MarkdownContent, type MarkdownTag, parseMarkdown } from "@/shared/ui/markdown/parseMarkdown";
import { OutsideLink } from "@/widgets/message-text/OutsideLink";

const KEPT: ReadonlySet<MarkdownTag> = new Set(["p", "strong", "em", "del", "code", "a"]);
/**
 * Each of these becomes a paragraph, so that its words don't run into those of its neighbours.
 */
const OWN_LINE: ReadonlySet<MarkdownTag> = new Set(["h1", "h2", "h3", "h4", "h5", "h6", "li", "tr", "pre"]);
const CELLS: ReadonlySet<MarkdownTag> = new Set(["th", "td"]);
/**
 * Follows each cell, as the cells of a row end up on one line: "a" and "b" become "a", space, "b",
 * space.
 */
const WIDE_SPACE = "\u2003";

/** Of everything else only the words are left, each on the line where they stood. */
const flatten = (content: readonly MarkdownContent[]): MarkdownContent[] =>
  content.flatMap((part) => {
    if (typeof part === "string") return part;
    const children = flatten(part.children);
    if (KEPT.has(part.tag)) return { ...part, children };
    if (CELLS.has(part.tag)) return [...children, WIDE_SPACE];
    return OWN_LINE.has(part.tag) ? toLines(children) : children;
  });

/** An item may hold a list of its own. */
function toLines(content: readonly MarkdownContent[]): MarkdownContent[] {
  // The children are flattened already, so a nested item is a "p" by now. An item "Fruit" with
  // "Apple" under it comes in as "Fruit", p("Apple") and leaves as p("Fruit"), p("Apple"); without
  // the split one paragraph would stand inside another.
  const at = content.findIndex((part) => typeof part === "object" && part.tag === "p");
  const words = at < 0 ? content : content.slice(0, at);
  const line = words.length > 0 ? [{ tag: "p" as const, props: {}, children: [...words] }] : [];
  return at < 0 ? line : [...line, ...content.slice(at)];
}

const ELEMENTS: MarkdownElements = {
  a: ({ href, title, children }) => (
    <OutsideLink href={href} title={title}>
      {children}
    </OutsideLink>
  ),
  code: ({ children }) => <code className="rounded-xs bg-accent px-1 py-px font-mono">{children}</code>,
};

/** A text of an app, with the formatting that a line can have. */
export const QloCardText = memo(function QloCardText({ text }: { text: string }) {
  const content = parseMarkdown(text);
  return (
    <div className="wrap-anywhere space-y-1 whitespace-pre-line text-ui">
      {content ? drawMarkdown(flatten(content), ELEMENTS) : text}
    </div>
  );
});
