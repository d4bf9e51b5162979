/*
 * Draws an offer as one compact line that links to its own page. The giver sees the receiver's
 * name and picture, and the receiver sees the giver's; the price, the state and the date of
 * creation complete the line. It holds no state and offers no answer.
 */
import { Link } from "react-router";
import type { TransferOffer } from "@/entities/app-transfers/records";
import { formatBillingDate } from "@/shared/lib/format/dates";
import { marketTransferPath } from "@/shared/lib/routes/paths";
import { Avatar } from "@/shared/ui/avatar/Avatar";
import {
  type TransferRole,
  transferCounterpartName,
  transferOfferTitle,
  transferPriceText,
  transferStateText,
} from "./texts";

/**
 * `role` is the viewer's side, as the state and the name are worded for whoever reads them.
 */
interface OfferRowProps {
  offer: TransferOffer;
  role: TransferRole;
}

/** An offer to which nothing is left to say. */
export function OfferRow({ offer, role }: OfferRowProps) {
  // A `createdAt` of 0 stands for no date: the check in the markup then leaves the date out
  // instead of formatting the start of the epoch.
  const { id, state, price, createdAt } = offer;
  const name = transferCounterpartName(offer, role);
  // Has to pick the same side as the name above, or the picture would belong to the wrong person.
  const { avatarUrl } = role === "giver" ? offer.receiver : offer.giver;
  return (
    <Link
      to={marketTransferPath(id)}
      className="flex min-h-14 items-center gap-3 rounded-xl px-2 py-1.5 outline-none transition-colors duration-hover hover:bg-accent focus-visible:focus-ring"
    >
      <Avatar name={name} src={avatarUrl} size="lg" />
      <span className="min-w-0 flex-1">
        <span className="block truncate font-medium text-sm">{transferOfferTitle(offer)}</span>
        <span className="block truncate text-muted-foreground text-xs">
          {name} · {transferPriceText(price)}
        </span>
      </span>
      <span className="shrink-0 text-end text-muted-foreground text-xs">
        <span className={`block font-medium ${state === "TRANSFERRED" ? "text-success" : ""}`}>
          {transferStateText(state, role)}
        </span>
        {createdAt > 0 && formatBillingDate(createdAt)}
      </span>
    </Link>
  );
}
