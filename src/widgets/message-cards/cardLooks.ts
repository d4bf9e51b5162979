/*
 * Holds the looks that the blocks of a card share: classes for tints, components for icons, and
 * handlers that keep gestures inside a control. The keys of both tables come from the type of the
 * note block, so a tint or icon name added there fails type checking until it has an entry here.
 */
import {
  Bell,
  Bolt,
  Box,
  Calendar,
  ChartColumn,
  Check,
  Clock,
  Coins,
  Dices,
  FileText,
  Folder,
  Heart,
  Info,
  Link,
  Lock,
  type LucideIcon,
  Mail,
  MapPin,
  Phone,
  Play,
  Rocket,
  Settings,
  ShoppingCart,
  Star,
  Tag,
  TriangleAlert,
  Truck,
  User,
  X,
} from "lucide-react";
import type { SyntheticEvent } from "react";
import type { BlockOf } from "./cardState";

type Note = BlockOf<"note">;

/** Each sets the colour that `text-(--tint)`, `bg-(--tint)` and `TINT_WASH` take. */
export const CARD_TINTS: Record<NonNullable<Note["tint"]>, string> = {
  accent: "[--tint:var(--primary)]",
  success: "[--tint:var(--success)]",
  warning: "[--tint:var(--warning)]",
  danger: "[--tint:var(--destructive)]",
  muted: "[--tint:var(--muted-foreground)]",
};
/**
 * Mixes 12% of the tint with transparency. It needs a class from `CARD_TINTS` on the same element
 * or one around it, as it sets no colour of its own.
 */
export const TINT_WASH = "bg-[color-mix(in_srgb,var(--tint)_12%,transparent)]";

export const CARD_ICONS: Record<NonNullable<Note["icon"]>, LucideIcon> = {
  check: Check,
  xmark: X,
  info: Info,
  warning: TriangleAlert,
  clock: Clock,
  bolt: Bolt,
  star: Star,
  heart: Heart,
  chart: ChartColumn,
  doc: FileText,
  folder: Folder,
  gear: Settings,
  bell: Bell,
  person: User,
  link: Link,
  play: Play,
  dice: Dices,
  rocket: Rocket,
  money: Coins,
  cart: ShoppingCart,
  box: Box,
  truck: Truck,
  pin: MapPin,
  phone: Phone,
  mail: Mail,
  calendar: Calendar,
  tag: Tag,
  lock: Lock,
};

/**
 * Stops only the bubbling, so handlers on the control itself or inside it still run. Clicks are
 * not among the events below and go on upwards.
 */
const stop = (event: SyntheticEvent) => event.stopPropagation();

/** For every control of a card: the gestures of the message's row are not meant there. */
export const OWN_GESTURES = { onPointerDown: stop, onPointerUp: stop, onDoubleClick: stop };
