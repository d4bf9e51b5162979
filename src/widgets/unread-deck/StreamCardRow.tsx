import { useActiveWorkspaceId } from "@/entities/teams/store";
import { useInView } from "@/shared/lib/react/useInView";
import { type CardRowProps, OwnerCard } from "./OwnerCard";
import { useStreamDeck } from "./useStreamDeck";

export function StreamCardRow(row: CardRowProps) {
  const [ref, isNear] = useInView({ rootMargin: "200px", freezeOnceVisible: true });
  const deck = useStreamDeck(useActiveWorkspaceId(), row.item, row.openChatId, isNear);
  return <OwnerCard {...row} ref={ref} deck={deck} />;
}
