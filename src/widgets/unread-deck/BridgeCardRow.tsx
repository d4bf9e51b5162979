import { useMemo } from "react";
import { useCountedDialogs } from "@/entities/bridges/dialogCounts";
import { useBridgeDialogs } from "@/entities/bridges/queries";
import type { BridgeDialog } from "@/entities/bridges/records";
import { buildDeck } from "./deckModel";
import { type CardRowProps, OwnerCard } from "./OwnerCard";
import { useRowNear } from "./useRowNear";

const NO_DIALOGS: BridgeDialog[] = [];

export default function BridgeCardRow(row: CardRowProps) {
  const [ref, isNear] = useRowNear();
  const { data = NO_DIALOGS } = useBridgeDialogs(row.item.id, { enabled: isNear });
  const dialogs = useCountedDialogs(row.item.id, data);
  const deck = useMemo(
    () =>
      buildDeck(
        dialogs.map(({ id, title, last, unread }) => ({
          id,
          title,
          unread,
          call: null,
          preview: last?.text ?? "",
          ts: last?.at || null,
        })),
      ),
    [dialogs],
  );
  return <OwnerCard {...row} ref={ref} deck={deck} />;
}
