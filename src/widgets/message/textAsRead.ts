import { type MentionNameResolver, replaceMentionTokens } from "@/entities/messages/plainText";
import { toFieldText } from "@/entities/messages/text";
import type { MarkdownContent } from "@/shared/ui/markdown/parseMarkdown";
import { splitCitationSegments } from "@/widgets/message-text/citationSegments";
import { parseMessage } from "@/widgets/message-text/messageTree";
import { messageTextWithCards } from "./cardAsText";

const BLOCK_APART = /^(?:h\d|blockquote|pre|table|hr)$/;
/** Empty lines around a list are parts of their own. */
const BLOCK = /^(?:div|[uo]l|li|thead|tbody|tr)$/;

/** For letters and documents, which know no signs of formatting. */
export function textAsRead(text: string, resolveName?: MentionNameResolver): string {
  const readAll = (parts: readonly MarkdownContent[]): string =>
    parts.map((part, index) => gapBetween(parts[index - 1], part) + read(part)).join("");
  const read = (part: MarkdownContent): string => {
    if (typeof part === "string") return part;
    const { tag, props, children } = part;
    switch (tag) {
      case "data":
        return replaceMentionTokens(String(props.value), resolveName);
      case "input":
        return props.checked ? "☑ " : "☐ ";
      case "a":
      case "img": {
        const address = String(props.href ?? props.src ?? "");
        const words = readAll(children) || String(props.alt || address);
        const [scheme] = /^(?:https?:\/\/|mailto:|tel:)/.exec(address) ?? [];
        const isAddress = words === address || scheme + words === address;
        return scheme && !isAddress ? `${words} (${address})` : words;
      }
      case "hr":
        return "---";
      case "pre":
        return readAll(children).replace(/\n$/, "");
      case "blockquote":
        return readAll(children).replace(/^/gm, "> ");
      case "tr":
        return children.map(read).join("\t");
      case "ul":
        return children.map((item) => (isTask(item) ? "" : "• ") + read(item)).join("\n");
      case "li":
        return readAll(children).replace(/\n(?=.)/g, "\n   ");
      default:
        return readAll(children);
    }
  };
  const segments = splitCitationSegments(toFieldText(messageTextWithCards(text))).map(
    ({ type, content }): MarkdownContent => ({
      tag: type === "citation" ? "blockquote" : "p",
      props: {},
      children: parseMessage(content),
    }),
  );
  return readAll(segments).replaceAll("\u00a0", " ");
}

const isTask = (item: MarkdownContent) => typeof item === "object" && item.props.className !== undefined;

const isEmptyLine = (part: MarkdownContent) => {
  const [first] = typeof part === "object" ? part.children : [];
  return typeof first === "object" && first.tag === "br";
};

function gapBetween(before: MarkdownContent | undefined, after: MarkdownContent): string {
  if (before === undefined) return "";
  const tags = [before, after].map((part) => (typeof part === "object" ? part.tag : ""));
  if (tags.some((tag) => BLOCK_APART.test(tag))) return "\n\n";
  // What leads to a list stands right above it, and apart from the paragraph before.
  if (tags.join(" ") === "p div" && !isEmptyLine(after)) return "\n\n";
  if (tags.some((tag) => BLOCK.test(tag))) return "\n";
  return tags.includes("p") ? "\n\n" : "";
}
