import { memo } from "react";
import { mergeClassNames } from "../mergeClassNames";
import { drawMarkdown, type MarkdownElements } from "./drawMarkdown";
import { parseMarkdown } from "./parseMarkdown";

const ELEMENTS: MarkdownElements = {
  a: ({ node: _, ...props }) => <a {...props} target="_blank" rel="noopener noreferrer" />,
};

/** A long text to read: what an app does, what a team is for, a quoted part of a document. */
export const MarkdownArticle = memo(function MarkdownArticle({
  content,
}: {
  content: string | null | undefined;
}) {
  const text = content?.trim();
  if (!text) return null;
  const parsed = parseMarkdown(text);
  return (
    <div
      className={mergeClassNames(
        "text-foreground/85 text-message leading-[1.7] wrap-anywhere [&>:first-child]:mt-0 [&>:last-child]:mb-0",
        "[&_:is(h1,h2,h3)]:mt-6 [&_:is(h1,h2,h3)]:mb-2 [&_:is(h1,h2,h3)]:font-semibold [&_:is(h1,h2,h3)]:text-foreground [&_:is(h1,h2,h3)]:leading-snug",
        "[&_h1]:text-2xl [&_h2]:text-lg [&_h3]:text-base",
        "[&_p]:mb-3 [&_p]:whitespace-pre-wrap [&_p>br]:hidden [&_p:last-child]:mb-0",
        "[&_:is(ul,ol)]:mb-3 [&_:is(ul,ol)]:pl-6 [&_li]:my-1 [&_ol]:list-decimal [&_ul]:list-disc",
        "[&_.contains-task-list]:list-none [&_.contains-task-list]:pl-1 [&_li>input]:mr-1.5",
        "[&_a]:text-primary [&_a]:underline [&_a]:underline-offset-2",
        "[&_code]:rounded-sm [&_code]:bg-muted [&_code]:px-1 [&_code]:py-0.5 [&_code]:font-mono [&_code]:text-ui",
        "[&_pre]:mb-3 [&_pre]:overflow-x-auto [&_pre]:rounded-md [&_pre]:bg-muted [&_pre]:p-3 [&_pre]:leading-5 [&_pre>code]:bg-transparent [&_pre>code]:p-0",
        "[&_blockquote]:mb-3 [&_blockquote]:border-l-2 [&_blockquote]:pl-3 [&_blockquote]:text-muted-foreground [&_blockquote]:italic",
        "[&_hr]:my-8 [&_table]:mb-3 [&_table]:block [&_table]:overflow-x-auto [&_:is(td,th)]:border [&_:is(td,th)]:px-2 [&_:is(td,th)]:py-1",
      )}
    >
      {parsed ? drawMarkdown(parsed, ELEMENTS) : <p>{text}</p>}
    </div>
  );
});
