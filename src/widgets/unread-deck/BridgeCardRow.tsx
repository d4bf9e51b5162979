import { useMemo } from "react";
import { useBridgeTopics } from "@/entities/bridges/queries";
import { useInView } from "@/shared/lib/react/useInView";
import { buildDeck } from "./deckModel";
import { type CardRowProps, OwnerCard } from "./OwnerCard";

export default function BridgeCardRow(row: CardRowProps) {
  const [ref, isNear] = useInView({ rootMargin: "200px", freezeOnceVisible: true });
  const { data: dialogs } = useBridgeTopics(row.item.id, { enabled: isNear });
  const deck = useMemo(
    () =>
      buildDeck(
        (dialogs ?? []).map(({ id, title, last, unread }) => ({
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
