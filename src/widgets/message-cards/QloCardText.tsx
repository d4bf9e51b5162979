import { memo } from "react";
import { drawMarkdown, type MarkdownElements } from "@/shared/ui/markdown/drawMarkdown";
import { type MarkdownContent, type MarkdownTag, parseMarkdown } from "@/shared/ui/markdown/parseMarkdown";
import { OutsideLink } from "@/widgets/message-text/OutsideLink";

const KEPT: ReadonlySet<MarkdownTag> = new Set(["p", "strong", "em", "del", "code", "a", "br"]);

/** Of everything else only the words are left. */
const flatten = (content: readonly MarkdownContent[]): MarkdownContent[] =>
  content.flatMap((part) => {
    if (typeof part === "string") return part;
    const children = flatten(part.children);
    return KEPT.has(part.tag) ? { ...part, children } : children;
  });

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
    <div className="wrap-anywhere space-y-1 text-ui">
      {content ? drawMarkdown(flatten(content), ELEMENTS) : text}
    </div>
  );
});
