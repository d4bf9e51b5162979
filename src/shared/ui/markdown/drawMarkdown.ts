import { type ComponentProps, createElement, type ElementType, type ReactNode } from "react";
import type { MarkdownContent, MarkdownElement, MarkdownTag } from "./parseMarkdown";

/** How elements look that don't look as the browser draws them. */
export type MarkdownElements = {
  [Tag in MarkdownTag]?: (props: ComponentProps<Tag> & { node: MarkdownElement }) => ReactNode;
};

/** Rows are drawn while one scrolls, so nothing stands between the parser and React: no second tree, no sanitizer. */
export function drawMarkdown(content: readonly MarkdownContent[], elements: MarkdownElements): ReactNode[] {
  return content.map((node, key) => {
    if (typeof node === "string") return node;
    const own: ElementType | undefined = elements[node.tag];
    const props = { key, ...node.props, ...(own && { node }) };
    return createElement(own ?? node.tag, props, ...drawMarkdown(node.children, elements));
  });
}
