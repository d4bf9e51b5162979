import { useCallback } from "react";
import { useNavigate } from "react-router";
import {
  type AppShareCardTag,
  type MarketCardTag,
  parseAppShareCard,
  parseMarketCard,
} from "@/entities/apps/shareCards";
import { marketAppPath } from "@/shared/lib/routes/paths";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { AppShareLinkCard } from "./AppShareLinkCard";
import { MarketAppLinkCard } from "./MarketAppLinkCard";

/** `comment`: what the sender has written beside the card. */
type FoundCard = { comment: string } & ({ shared: AppShareCardTag } | { offered: MarketCardTag });

/** Null when a text has none, or one that can't be trusted. */
export function findAppCard(text: string): FoundCard | null {
  const shared = parseAppShareCard(text);
  if (shared) return { shared: shared.tag, comment: shared.comment };
  const offered = parseMarketCard(text);
  return offered && { offered: offered.tag, comment: offered.comment };
}

/** An app in a message. */
export function AppCard({ card, isOwn }: { card: FoundCard; isOwn: boolean }) {
  const navigate = useNavigate();
  const openPage = useCallback((id: string) => void navigate(marketAppPath(id)), [navigate]);
  // The bubbles of others have the card's own colour.
  const className = mergeClassNames("-mx-1.5 mt-1 w-[calc(100%+12px)]", !isOwn && "border");
  return "shared" in card ? (
    <AppShareLinkCard tag={card.shared} className={className} />
  ) : (
    <MarketAppLinkCard tag={card.offered} onOpenPage={openPage} className={className} />
  );
}
