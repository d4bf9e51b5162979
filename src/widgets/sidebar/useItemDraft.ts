import { useThreadDraftsStore } from "@/entities/drafts/store";

type Drafts = ReturnType<typeof useThreadDraftsStore.getState>["drafts"];

let indexed: { drafts: Drafts; texts: ReadonlyMap<string, string> } | null = null;

/** What stands unsent in a chat, in whatever workspace it was written. */
export const useItemDraft = (chatId: string, { enabled }: { enabled: boolean }): string | undefined =>
  useThreadDraftsStore(({ drafts }) => (enabled ? textsByThread(drafts).get(chatId) : undefined));

/** Every row asks at every letter that is typed, so the drafts are gone through once for all of them. */
function textsByThread(drafts: Drafts): ReadonlyMap<string, string> {
  if (indexed?.drafts === drafts) return indexed.texts;
  const texts = new Map<string, string>();
  for (const [key, { text }] of Object.entries(drafts)) {
    const threadId = key.slice(key.lastIndexOf(":") + 1);
    if (text.trim() && !texts.has(threadId)) texts.set(threadId, text.trim());
  }
  indexed = { drafts, texts };
  return texts;
}
