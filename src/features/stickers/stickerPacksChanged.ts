import type { QueryClient } from "@tanstack/react-query";
import { refetchSoon } from "@/shared/lib/query/refetchSoon";
import { asFilledText, asRecord, parseList } from "@/shared/lib/wire/fields";
import { stickerCache } from "./cache";

/** The viewer has changed his packs on another device, or a pack itself has changed. */
export function stickerPacksChanged({ client }: { client: QueryClient }, payload: unknown): void {
  const { keys } = stickerCache;
  const packIds = parseList(asRecord(payload)?.pack_ids, asFilledText);
  const changed = packIds.flatMap((packId) => [keys.pack({ kind: "id", packId }), keys.stickers(packId)]);
  for (const key of [keys.mine, ...changed, keys.allSuggestions]) refetchSoon(client, key);
}
