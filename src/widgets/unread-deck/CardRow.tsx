import type { SidebarItem } from "@/features/sidebar-items/items";
import { drawnAfterStart } from "@/shared/lib/react/afterStart";
import { buildDeck } from "./deckModel";
import { type CardRowProps, OwnerCard } from "./OwnerCard";
import { StreamCardRow } from "./StreamCardRow";

const NO_DIALOGS = buildDeck([]);
const BridgeCardRow = drawnAfterStart(
  () => import("./BridgeCardRow"),
  (row: CardRowProps) => <OwnerCard {...row} deck={NO_DIALOGS} />,
);

/** What holds several conversations stands in the list with a deck of them. */
export const hasCards = ({ kind }: SidebarItem) => kind === "stream" || kind === "bridge";

export const CardRow = (row: CardRowProps) =>
  row.item.kind === "bridge" ? <BridgeCardRow {...row} /> : <StreamCardRow {...row} />;
