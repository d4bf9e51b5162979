import type { SidebarItem } from "@/features/sidebar-items/items";
import { drawnAfterStart } from "@/shared/lib/react/afterStart";
import { buildDeck } from "./deckModel";
import { type CardRowProps, OwnerCard } from "./OwnerCard";

// The conversations in them are asked for one by one.
const NO_CARDS = buildDeck([]);
const drawOwner = (row: CardRowProps) => <OwnerCard {...row} deck={NO_CARDS} />;
const BridgeCardRow = drawnAfterStart(() => import("./BridgeCardRow"), drawOwner);
const StreamCardRow = drawnAfterStart(() => import("./StreamCardRow"), drawOwner);

/** What holds several conversations stands in the list with a deck of them. */
export const hasCards = ({ kind }: SidebarItem) => kind === "stream" || kind === "bridge";

export const CardRow = (row: CardRowProps) =>
  row.item.kind === "bridge" ? <BridgeCardRow {...row} /> : <StreamCardRow {...row} />;
