/*
 * Keeps cached sticker data fresh while the viewer's team socket topic is joined. An update event
 * refetches the viewer's packs, the packs it names and all suggestions. After a rejoin the lists
 * are refetched without an event, since updates sent during the gap may have been missed.
 */
import { useQueryClient } from "@tanstack/react-query";
import { teamUserTopic } from "@/shared/lib/addresses/topics";
import { refetchAfterJoin, refetchSoon } from "@/shared/lib/query/refetchSoon";
import { useRejoinResync } from "@/shared/lib/realtime/useRejoinResync";
import { useTeamSocketTopic } from "@/shared/lib/realtime/useTeamSocketTopic";
import { useTeamTokenQuery } from "@/shared/lib/session/useTeamTokenQuery";
import { asFilledText, asRecord, parseList } from "@/shared/lib/wire/fields";
import { stickerCache } from "./cache";

/** The viewer has changed his packs on another device, or a pack itself has changed. */
export function useStickerPacksRealtime(teamId: string | null): void {
  const client = useQueryClient();
  const token = useTeamTokenQuery(teamId ?? undefined).data;
  const { keys } = stickerCache;
  const { joinCount } = useTeamSocketTopic({
    teamId: teamId ?? "",
    token,
    topic: teamUserTopic(),
    onMessage({ event, payload }) {
      if (event !== "sticker_packs_updated") return;
      const packIds = parseList(asRecord(payload)?.pack_ids, asFilledText);
      // Each id stands for two cache entries, the pack and its stickers, so an event naming one
      // pack refetches four keys.
      const changed = packIds.flatMap((packId) => [keys.pack({ kind: "id", packId }), keys.stickers(packId)]);
      for (const key of [keys.mine, ...changed, keys.allSuggestions]) refetchSoon(client, key);
    },
  });
  useRejoinResync({
    joinCount,
    resync: () => Promise.all([keys.mine, keys.allSuggestions].map((key) => refetchAfterJoin(client, key))),
  });
}
