import type { ReactElement } from "react";
import Markdown, { type Options } from "react-markdown";
import rehypeSanitize, { defaultSchema, type Options as Schema } from "rehype-sanitize";
import remarkGfm from "remark-gfm";

/** What plugins see of a parsed text, before and after it becomes elements. */
export interface MarkdownNode {
  type: string;
  tagName?: string;
  properties?: Record<string, unknown>;
  value?: string;
  children?: MarkdownNode[];
  position?: { start: { line: number; offset?: number }; end: { offset?: number } };
  /** Of a table: one entry for each column. */
  align?: unknown[] | null;
}

export const LINK_SCHEMES = ["http", "https", "irc", "ircs", "mailto", "xmpp", "tel", "sms"];

/** Only what markdown itself can write. Markup in a text is shown as typed and never comes here. */
const SCHEMA: Schema = {
  ancestors: defaultSchema.ancestors,
  attributes: {
    a: ["href", "title"],
    code: [["className", /^language-./]],
    img: ["alt", "height", "src", "title", "width"],
    input: ["checked", ["disabled", true], ["type", "checkbox"]],
    li: [["className", "task-list-item"]],
    ol: ["start", ["className", "contains-task-list"]],
    td: ["align"],
    th: ["align"],
    ul: [["className", "contains-task-list"]],
  },
  protocols: { href: [...LINK_SCHEMES, "qlo-doc"], src: ["http", "https"] },
  required: defaultSchema.required,
  strip: defaultSchema.strip,
  tagNames:
    "a blockquote br code del em h1 h2 h3 h4 h5 h6 hr img input li ol p pre strong table tbody td th thead tr ul".split(
      " ",
    ),
};

const MAX_LENGTH = 30_000;
const MAX_MARKS = 3000;
const MAX_DEPTH = 20;
const MAX_TABLE_CELLS = 5000;
const INLINE = new Set(["emphasis", "strong", "delete", "link", "paragraph", "heading", "tableCell"]);
const DEEP_LINE = new RegExp(`^(?:[ \\t]*(?:>|(?:[*+-]|\\d{1,9}[.)])(?=[ \\t]))){${MAX_DEPTH}}`, "m");

/**
 * Null for what would keep the page busy for long: the caller shows it as typed. Texts come from strangers, and
 * the parser needs the square of their marks and of their depth.
 */
export function renderMarkdown(
  text: string,
  { remarkPlugins = [], rehypePlugins = [], ...options }: Omit<Options, "children">,
): ReactElement | null {
  if (text.length > MAX_LENGTH || countMarks(text) > MAX_MARKS || DEEP_LINE.test(text)) return null;
  return Markdown({
    ...options,
    children: text,
    remarkPlugins: [
      [remarkGfm, { singleTilde: false }],
      withoutFootnotes,
      keepInBounds,
      ...(remarkPlugins ?? []),
    ],
    rehypePlugins: [[rehypeSanitize, SCHEMA], ...(rehypePlugins ?? [])],
  });
}

/** A plugin of its own each time: of one that is used twice only the last settings would count. */
export const disableConstructs = (...names: string[]) =>
  function (this: { data(): object }) {
    const data: { micromarkExtensions?: object[] } = this.data();
    data.micromarkExtensions = [...(data.micromarkExtensions ?? []), { disable: { null: names } }];
  };

// They would link to places of the whole page.
const withoutFootnotes = disableConstructs(
  "gfmFootnoteCall",
  "gfmFootnoteDefinition",
  "gfmPotentialFootnoteCall",
);

function keepInBounds() {
  return (root: MarkdownNode, file: { toString(): string }) => {
    const source = String(file);
    const waiting = [{ node: root, depth: 0 }];
    for (let next = waiting.pop(); next; next = waiting.pop()) {
      const { node, depth } = next;
      const children = node.children ?? [];
      if (depth >= MAX_DEPTH && node.type !== "list" && children.length > 0) {
        const start = children[0]?.position?.start.offset;
        const rest = { type: "text", value: source.slice(start, children.at(-1)?.position?.end.offset) };
        node.children = [INLINE.has(node.type) ? rest : { type: "paragraph", children: [rest] }];
        continue;
      }
      // Short rows would be filled up to the width of the first.
      if (node.align && node.align.length * children.length > MAX_TABLE_CELLS) node.align = null;
      for (const child of children) {
        if (child.type === "html") showAsTyped(child, INLINE.has(node.type));
        else waiting.push({ node: child, depth: depth + 1 });
      }
    }
  };
}

function showAsTyped(html: MarkdownNode, isInline: boolean) {
  if (isInline) {
    html.type = "text";
  } else {
    html.type = "paragraph";
    html.children = [{ type: "text", value: html.value }];
  }
}

function countMarks(text: string): number {
  let count = 0;
  for (const _ of text.matchAll(/[*_~[\]|]/g)) count++;
  return count;
}
