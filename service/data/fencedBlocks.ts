import type { Json, Message } from "./records.ts";

type Tag = "qlo-card" | "qlo-action" | "qlo-app" | "qlo-market-card";

/** Clients end their lines as they like. */
const FENCE = /```(qlo-[a-z-]+)\r?\n(.*?)\r?\n```/g;

/** What a text carries in the first block of this kind. */
export function readBlock(text: string | null, tag: Tag): Json | null {
  for (const [, found, json = ""] of text?.matchAll(FENCE) ?? []) {
    if (found !== tag) continue;
    try {
      const value: unknown = JSON.parse(json);
      return typeof value === "object" && value !== null ? (value as Json) : null;
    } catch {
      return null;
    }
  }
  return null;
}

export const withoutBlocks = (text: string | null) => (text ?? "").replace(FENCE, "").trim();

export const writeBlock = (tag: Tag, value: Json) => `\`\`\`${tag}\n${JSON.stringify(value)}\n\`\`\``;

/** The app that a message shares or recommends, as the thread lists it. */
export function sharedAppOf({
  text,
  id,
  createdAt,
}: Pick<Message, "text" | "id" | "createdAt">): Json | null {
  const share = readBlock(text, "qlo-app");
  const app = share ?? readBlock(text, "qlo-market-card");
  if (!app) return null;
  return {
    kind: share ? "INSTALLATION_SHARE" : "CATALOG_APP",
    app_global_id: app.app_global_id ?? null,
    name: app.name ?? "",
    avatar_url: null,
    share_key: share ? (String(share.url).split("/").at(-1) ?? null) : null,
    share_link_active: share !== null,
    message_id: id,
    created_date: createdAt,
  };
}
