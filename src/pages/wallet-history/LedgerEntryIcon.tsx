/*
 * Picks the square picture that begins a ledger row. The credit kind is tried first, then the
 * direction, then the avatar of the installation, and a blank neutral square is what remains when
 * none of them applies.
 */
import {
  ArrowLeftRight,
  BadgeCheck,
  CircleArrowUp,
  CreditCard,
  Flame,
  Gavel,
  HandCoins,
  type LucideIcon,
  Pause,
  Play,
  ShoppingBag,
  Store,
  Undo2,
} from "lucide-react";
import type { LedgerEntry } from "@/entities/billing/records";
import { AppAvatar } from "@/shared/ui/avatar/AppAvatar";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import type { AppAvatars } from "./useInstalledAppAvatars";

const NEUTRAL = "bg-muted text-muted-foreground";
const GAIN = "bg-success-soft text-success";

/**
 * A kind listed here wins over the installation, so an `APP_SALE` entry shows the shop icon even
 * when it names an app. Null is allowed as a key type so that `creditKind` can be looked up
 * unchecked; no entry has that key, so null falls through to the direction.
 */
const BY_CREDIT_KIND: ReadonlyMap<string | null, readonly [Icon: LucideIcon, tone: string]> = new Map([
  ["REFUND", [Undo2, NEUTRAL]],
  ["APP_PURCHASE_HOLD", [ShoppingBag, NEUTRAL]],
  ["APP_PURCHASE_HOLD_RETURN", [Undo2, GAIN]],
  ["APP_SALE", [Store, GAIN]],
  ["APP_TRANSFER_HOLD", [ArrowLeftRight, NEUTRAL]],
  ["APP_TRANSFER_HOLD_RETURN", [Undo2, GAIN]],
  ["APP_TRANSFER_PROCEEDS", [HandCoins, GAIN]],
  ["FINE", [Gavel, "bg-destructive-soft text-destructive"]],
  ["SUBSCRIPTION", [BadgeCheck, GAIN]],
  ["SUBSCRIPTION_UPGRADE", [CircleArrowUp, GAIN]],
  ["SUBSCRIPTION_EXPIRY", [Flame, NEUTRAL]],
  ["SUBSCRIPTION_PAUSE", [Pause, NEUTRAL]],
  ["SUBSCRIPTION_RESUME", [Play, GAIN]],
]);

export function LedgerEntryIcon({ entry, avatars }: { entry: LedgerEntry; avatars: AppAvatars }) {
  const { creditKind, direction, installation } = entry;
  // The empty array leaves both `Icon` and `tone` undefined, which is what lets the avatar branch
  // run. A debit of null kind with an installation gets the avatar; a credit of an unlisted kind
  // gets the card icon.
  const [Icon, tone] = BY_CREDIT_KIND.get(creditKind) ?? (direction === "CREDIT" ? [CreditCard, GAIN] : []);
  if (!Icon && installation) {
    return (
      <AppAvatar
        appId={installation.id}
        avatarUrl={avatars.get(installation.id)}
        fallbackName={installation.name}
        className="size-9 rounded-lg"
        iconClassName="text-xs size-[18px] flex items-center justify-center"
      />
    );
  }
  return (
    <span
      className={mergeClassNames(
        "flex size-9 shrink-0 items-center justify-center rounded-lg",
        tone ?? NEUTRAL,
      )}
    >
      {Icon && <Icon aria-hidden className="size-[18px]" />}
    </span>
  );
}
