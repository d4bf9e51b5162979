import { chatKindLabel } from "@/entities/team-overview/peers";
import { useTeamOverview } from "@/entities/team-overview/queries";
import type { SearchHit } from "@/features/search/records";
import { useI18n } from "@/shared/lib/i18n/useI18n";

/** Names the place in which something was found. */
export function useSearchPlace(teamId: string): (hit: SearchHit) => string | null {
  const { t } = useI18n();
  const { data: overview } = useTeamOverview(teamId);
  return (hit) => {
    if (hit.kind === "app") return null;
    if (hit.kind === "stream") return t("Команда");
    if ((hit.kind === "message" || hit.kind === "chat") && hit.bridgeId) {
      return overview?.bridges.find(({ id }) => id === hit.bridgeId)?.name ?? t("Мост");
    }
    const holdsHit = ({ id }: { id: string }) => id === hit.threadId;
    if (hit.streamId) {
      const stream = overview?.streams.find(({ id }) => id === hit.streamId);
      return stream?.title ?? overview?.guestThreads?.find(holdsHit)?.name ?? null;
    }
    const chat = overview?.chats.find(holdsHit);
    if ((hit.kind === "message" || hit.kind === "file") && chat?.name) return chat.name;
    if (hit.kind === "file") return t("Чат");
    if (chat) return chatKindLabel(chat);
    const isGroup = hit.kind === "chat" || (hit.kind === "message" && hit.isInGroup);
    return isGroup ? t("Групповой чат") : t("Личный чат");
  };
}
