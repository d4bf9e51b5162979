/*
 * Joins a stream's row to its deck: the ref given to OwnerCard measures nearness, and isNear holds
 * back loading until then.
 */
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { type CardRowProps, OwnerCard } from "./OwnerCard";
import { useRowNear } from "./useRowNear";
import { useStreamDeck } from "./useStreamDeck";

export function StreamCardRow(row: CardRowProps) {
  const [ref, isNear] = useRowNear();
  const deck = useStreamDeck(useActiveWorkspaceId(), row.item, row.openChatId, isNear);
  return <OwnerCard {...row} ref={ref} deck={deck} />;
}
