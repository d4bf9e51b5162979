/*
 * Keeps the signed-in account's last used stickers in a store and mirrors them to local storage
 * under a key of that account. Recording a sticker updates the store and then storage. A change of
 * viewer, or a storage event from another tab, makes the store read both account and list afresh.
 */
import { create } from "zustand";
import { parseStickerRecord, type StickerRecord } from "@/entities/messages/sticker";
import { useViewerStore } from "@/entities/users/viewerStore";
import { readLocalJson, writeLocalJson } from "@/shared/lib/storage/localStore";
import { parseList } from "@/shared/lib/wire/fields";

interface RecentStickers {
  /** Whose they are; null while nobody is signed in. */
  account: string | null;
  /** The last one first. */
  list: readonly StickerRecord[];
}

const MAX_RECENTS = 20;
const keyOf = (account: string) => `qlo.recentStickers.v1.${account}`;

const useStore = create<RecentStickers>()(() => readRecents());
export const useRecentStickers = () => useStore(({ list }) => list);

export function recordRecentSticker(sticker: StickerRecord): void {
  const { account, list } = useStore.getState();
  if (!account) return;
  // Filtering out the same id first moves a repeated sticker to the front: C recorded on [A, B, C]
  // gives [C, A, B].
  const recents = [sticker, ...list.filter(({ id }) => id !== sticker.id)].slice(0, MAX_RECENTS);
  useStore.setState({ list: recents });
  writeLocalJson(keyOf(account), recents);
}

function readRecents(): RecentStickers {
  const account = useViewerStore.getState().viewer?.uuid.toLowerCase() ?? null;
  const stored = account && readLocalJson(keyOf(account));
  return { account, list: parseList(stored, parseStickerRecord).slice(0, MAX_RECENTS) };
}

const reload = () => useStore.setState(readRecents());
useViewerStore.subscribe((now, before) => {
  if (now.viewer?.uuid !== before.viewer?.uuid) reload();
});
window.addEventListener("storage", ({ key }) => {
  const { account } = useStore.getState();
  // A null key means that the whole storage was cleared.
  if (account && (key === null || key === keyOf(account))) reload();
});
