import type { AttachmentFileInfo } from "@/entities/attachments/kinds";
import { attachmentDisplayName } from "@/entities/attachments/names";
import { translate } from "@/shared/lib/i18n/translate";
import { isDigitalUserActionMessage } from "./cardBlocks";
import { listedPlainText, type MentionNameResolver, oneLine } from "./plainText";
import type { ThreadMessage } from "./records";

const BLOCK_ELEMENTS = "br, p, div, li, tr, h1, h2, h3, h4, h5, h6, blockquote";

/** Letters that come through bridges. */
export function htmlToPlainText(html: string): string {
  if (!html.includes("<")) return oneLine(html);
  const { body } = new DOMParser().parseFromString(html, "text/html");
  for (const element of body.querySelectorAll("script, style, noscript, template, head, title")) {
    element.remove();
  }
  for (const element of body.querySelectorAll(BLOCK_ELEMENTS)) element.append(" ");
  return oneLine(body.textContent ?? "");
}

/** What a list of a bridge's dialogs shows of the last message. */
export function bridgeMessagePreviewText(
  {
    text,
    type,
    attachments,
  }: {
    text: string;
    type?: string | null;
    attachments: readonly AttachmentFileInfo[];
  },
  resolveName?: MentionNameResolver,
): string {
  if (isDigitalUserActionMessage(type, text)) return "";
  const body = listedPlainText(text, resolveName);
  if (body) return body;
  const first = attachments[0];
  if (!first) return translate("Вложение");
  if (first.name?.trim() || first.extension?.trim()) return attachmentDisplayName(first);
  return translate(first.type.toLowerCase() === "media" ? "Изображение" : "Файл");
}

/** Null where an answer or event only names the message: what is known of it would be blank. */
export const unlessBlank = (message: ThreadMessage | null): ThreadMessage | null =>
  message && (message.text.trim() || message.attachments.length > 0) ? message : null;
