import { useMemo } from "react";
import { useBridgeTopics } from "@/entities/bridges/queries";
import { buildDeck } from "./deckModel";
import { type CardRowProps, OwnerCard } from "./OwnerCard";

export default function BridgeCardRow(row: CardRowProps) {
  const { data: dialogs } = useBridgeTopics(row.item.id);
  const deck = useMemo(
    () =>
      buildDeck(
        (dialogs ?? []).map(({ id, title, last, unread }) => ({
          ...{ id, title, unread, call: null },
          ...{ preview: last?.text ?? "", ts: last?.at || null },
        })),
      ),
    [dialogs],
  );
  return <OwnerCard {...row} deck={deck} />;
}
