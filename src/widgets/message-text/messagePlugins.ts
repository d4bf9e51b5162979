import { mentionToken, tokenizeMessageText } from "@/entities/messages/text";
import { EMOJI_PICTURE_CLASS } from "@/features/emoji/EmojiText";
import { splitEmojiSegments } from "@/features/emoji/emojiSegments";
import { disableConstructs, type MarkdownNode, renderMarkdown } from "@/shared/ui/markdown/renderMarkdown";
import { preprocessWithSourceLines } from "./preprocess";

/**
 * An indented line is no code, a line of dashes under a text makes no heading of it, and "[Анна]: да" is no
 * address for links, which would not be shown at all.
 */
export const MESSAGE_REMARK_PLUGINS = [disableConstructs("codeIndented", "setextUnderline", "definition")];

export const MESSAGE_REHYPE_PLUGINS = [numberTasks, markReferences];

/** The line (from 0) of each item with a task box, in the order in which the boxes are numbered. */
export function findTaskLines(message: string): number[] {
  const { text, sourceLines } = preprocessWithSourceLines(message.trimEnd());
  const lines: number[] = [];
  const collectLines = () => (root: MarkdownNode) => {
    for (const { item } of taskItemsOf(root)) {
      lines.push(sourceLines[(item.position?.start.line ?? 0) - 1] ?? -1);
    }
  };
  renderMarkdown(text, { remarkPlugins: MESSAGE_REMARK_PLUGINS, rehypePlugins: [collectLines] });
  return lines;
}

function* taskItemsOf(node: MarkdownNode): Generator<{ item: MarkdownNode; box: MarkdownNode }> {
  const box = node.children?.find(({ tagName }) => tagName === "input");
  if (box) yield { item: node, box };
  for (const child of node.children ?? []) yield* taskItemsOf(child);
}

function numberTasks() {
  return (root: MarkdownNode) => {
    [...taskItemsOf(root)].forEach(({ item, box }, index) => {
      box.properties = { ...box.properties, dataTaskIndex: index };
      const [before, label, nested] = splitTask(item.children ?? [], box);
      const done = {
        type: "element",
        tagName: "span",
        properties: { className: ["line-through", "text-muted-foreground"] },
        children: label,
      };
      item.children = [...before, ...(box.properties.checked ? [done] : label), ...nested];
    });
  };
}

function splitTask(children: MarkdownNode[], box: MarkdownNode) {
  const start = children.indexOf(box) + 1;
  const list = children.findIndex(({ tagName }, at) => at >= start && (tagName === "ul" || tagName === "ol"));
  const end = list < 0 ? children.length : list;
  // The parser puts a space between the box and its text; here the layout keeps them apart.
  const label = children.slice(start, end).filter(({ value }, at) => at > 0 || value !== " ");
  return [children.slice(0, start), label, children.slice(end)] as const;
}

const LEFT_ALONE = new Set(["a", "code", "pre"]);
const SCANNED = new Set("h1 h2 h3 p ul ol li strong em del blockquote th td span".split(" "));

/** Finds mentions, bare addresses and emoji to replace, once for all drawings of a text. */
function markReferences() {
  return (root: MarkdownNode) => {
    const waiting = [root];
    for (let node = waiting.pop(); node; node = waiting.pop()) {
      const isScanned = SCANNED.has(node.tagName ?? "");
      const children = node.children ?? [];
      waiting.push(...children.filter(({ tagName }) => tagName && !LEFT_ALONE.has(tagName)));
      if (isScanned)
        node.children = children.flatMap((child) => (child.type === "text" ? scan(child) : child));
    }
  };
}

function scan({ value = "" }: MarkdownNode): MarkdownNode[] {
  return tokenizeMessageText(value).parts.flatMap((part) => {
    if (part.type === "url") return element("a", { href: part.value }, part.value);
    if (part.type === "mention")
      return element("data", { value: mentionToken(part.entityType, part.id) }, part.token);
    return splitEmojiSegments(part.value).map((segment) =>
      segment.type === "emoji"
        ? element("span", { className: [EMOJI_PICTURE_CLASS] }, segment.value)
        : { type: "text", value: segment.value },
    );
  });
}

function element(tagName: string, properties: Record<string, unknown>, text: string): MarkdownNode {
  return { type: "element", tagName, properties, children: [{ type: "text", value: text }] };
}
