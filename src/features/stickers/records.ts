/*
 * Turns untyped sticker pack data from the service into checked records, and derives from them the
 * action and the review label to show. A pack without its essential fields becomes null as a
 * whole, while a bad optional field falls back to null, zero or false and leaves the rest usable.
 */
import { parseStickerRecord, type StickerRecord } from "@/entities/messages/sticker";
import { translate } from "@/shared/lib/i18n/translate";
import { asFilledText, asNumber, asRecord, asText } from "@/shared/lib/wire/fields";

export interface StickerPackReview {
  status: string;
  reason: string | null;
  number: number | null;
}

export interface StickerPack {
  id: string;
  /** Used in links. */
  shortName: string;
  title: string;
  authorUserId: string | null;
  stickersCount: number;
  cover: StickerRecord | null;
  isInstalled: boolean;
  isAuthor: boolean;
  isBlocked: boolean;
  /** Only its author sees it. */
  review: StickerPackReview | null;
  publishedDate: number | null;
  updatedDate: number | null;
}

export type StickerPackRequest = { kind: "id"; packId: string } | { kind: "name"; shortName: string };

export function parseStickerPack(value: unknown): StickerPack | null {
  const wire = asRecord(value);
  const id = asFilledText(wire?.id);
  const shortName = asFilledText(wire?.short_name);
  const title = asText(wire?.title);
  // The title is compared with null alone, so an empty title doesn't reject a pack, though an
  // empty id or short name does.
  if (!wire || !id || !shortName || title === null) return null;
  const author = asRecord(wire.author);
  // An author without a type counts as a person. For other types, such as "BOT", authorUserId
  // stays null, so that no other kind of id is taken for a user's.
  const isPerson = author !== null && (author.type === undefined || author.type === "USER");
  // Flags must be exactly true: a missing one, or the text "true", reads as false. A count of -2
  // or a missing count becomes 0.
  return {
    id,
    shortName,
    title,
    authorUserId: isPerson ? asFilledText(author.id) : null,
    stickersCount: Math.max(0, asNumber(wire.stickers_count) ?? 0),
    cover: parseStickerRecord(wire.cover),
    isInstalled: wire.is_installed === true,
    isAuthor: wire.is_author === true,
    isBlocked: wire.is_blocked === true,
    review: parseStickerPackReview(wire.review),
    publishedDate: asNumber(wire.published_date),
    updatedDate: asNumber(wire.updated_date),
  };
}

function parseStickerPackReview(value: unknown): StickerPackReview | null {
  const wire = asRecord(value);
  const status = asFilledText(wire?.status);
  return wire && status ? { status, reason: asFilledText(wire.reason), number: asNumber(wire.number) } : null;
}

/** What the viewer can do with the pack. */
export function packAction({ isBlocked, isInstalled }: StickerPack): "install" | "uninstall" | null {
  // Blocking comes first, so a blocked pack offers no action even when it is installed.
  if (isBlocked) return null;
  return isInstalled ? "uninstall" : "install";
}

const REVIEW_LABELS = new Map([
  ["DRAFT", "Черновик"],
  ["ON_REVIEW", "На проверке"],
  ["REJECTED", "Отклонён"],
  ["BLOCKED", "Заблокирован"],
]);

/** A status that is newer than this client is shown as it came. */
export function packReviewLabel({ status }: StickerPackReview): string {
  const label = REVIEW_LABELS.get(status);
  return label ? translate(label) : status;
}
