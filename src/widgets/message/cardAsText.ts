import type { MessageCard } from "@/entities/messages/cards";
import { asNonBlankText, asRecord } from "@/shared/lib/wire/fields";
import { splitCards } from "@/widgets/bridge-message/splitCards";

const APP_BLOCK = /^```qlo-(?:app|market-card)[ \t\r]*\n([\s\S]*?)\n```/m;

/** Cards and apps in a message are told by their words; what can't be read stays as it was written. */
export function messageTextWithCards(text: string): string {
  const app = readApp(APP_BLOCK.exec(text)?.[1]);
  const parts = splitCards(app ? text.replace(APP_BLOCK, "") : text);
  const cards = parts.filter((part) => typeof part === "object");
  if (cards.length === 0 && !app) return text;
  const words = parts.filter((part) => typeof part === "string");
  return [...words, ...cards.map(cardAsText), app].filter(Boolean).join("\n\n");
}

function cardAsText({ app, blocks }: MessageCard): string {
  const lines = blocks.map((block) => {
    if (block.t === "header") return `**${block.text}**`;
    if (block.t === "kv") return block.rows.map(({ key, value }) => `${key}: ${value}`).join("\n");
    if ("text" in block && block.text) return block.text;
    if (!("items" in block)) return "";
    return block.items
      .flatMap((item) => ("title" in item ? item.title : "text" in item ? item.text : []))
      .map((title) => `• ${title}`)
      .join("\n");
  });
  return [app?.name, ...lines].filter(Boolean).join("\n");
}

function readApp(payload: string | undefined): string | null {
  if (!payload) return null;
  try {
    const wire = asRecord(JSON.parse(payload));
    return [asNonBlankText(wire?.name), asNonBlankText(wire?.url)].filter(Boolean).join("\n");
  } catch {
    return null;
  }
}
