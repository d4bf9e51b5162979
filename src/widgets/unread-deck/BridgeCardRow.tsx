import { useMemo } from "react";
import { useCountedDialogs } from "@/entities/bridges/dialogCounts";
import { useBridgeDialogs } from "@/entities/bridges/queries";
import type { BridgeDialog } from "@/entities/bridges/records";
import { useInView } from "@/shared/lib/react/useInView";
import { buildDeck } from "./deckModel";
import { type CardRowProps, OwnerCard } from "./OwnerCard";

const NO_DIALOGS: BridgeDialog[] = [];

export default function BridgeCardRow(row: CardRowProps) {
  const [ref, isNear] = useInView({ rootMargin: "200px", freezeOnceVisible: true });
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
