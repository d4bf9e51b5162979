import { parseAppShareCard, parseMarketCard } from "@/entities/apps/shareCards";
import type { MessageAttachment } from "@/entities/attachments/records";
import { type CardBlock, getCachedMessageCard } from "@/entities/messages/cards";
import { parseGifMessage } from "@/entities/messages/gif";
import type { MessageItem, TimelineItem } from "./timelineItems";

const LINE = 24;
const REPLY_QUOTE = 68;
const REACTIONS_ROW = 28;
const FILE_ROW = 56;
const LINK_CHIPS = 24;
const MAX_MEDIA = 320;
const CHAR_WIDTH = 7;
const BUBBLE_CHROME_WIDTH = 96;
const MAX_CHARS = 500;
const MAX_LINES = 15;

const ANIMATIONS: Record<string, number> = { "@dice": 72, "@coin": 72, "@confetti": 96, "@check": 64 };

/** Before a row has been measured. Without a width a text counts as one line. */
export function estimateTimelineItemHeight(item: TimelineItem | undefined, width?: number): number {
  switch (item?.type) {
    case undefined:
      return 100;
    case "system":
      return item.message.callCard ? 140 : 50;
    case "date":
    case "unread":
      return 32;
    case "typing":
    case "work":
      return 46;
    case "message":
      return estimateMessage(item, width);
  }
}

function estimateMessage({ message, isFirstInGroup, dayHeaderTs }: MessageItem, width?: number): number {
  const { text, attachments } = message;
  const contentWidth = width === undefined ? undefined : Math.max(120, width - BUBBLE_CHROME_WIDTH);
  const found = getCachedMessageCard(text);
  const shared = found ? null : (parseAppShareCard(text) ?? parseMarketCard(text));
  const gif = shared ? null : parseGifMessage(found?.visibleText ?? text);
  const words = shared ? "" : (gif?.restText ?? found?.visibleText ?? text);
  return (
    (isFirstInGroup ? 130 : 88) +
    (dayHeaderTs === undefined ? 0 : 32) +
    (shared ? (shared.tag.description ? 150 : 110) : 0) +
    (contentWidth === undefined ? 0 : (countLines(words, contentWidth) - 1) * LINE) +
    (message.replyToId ? REPLY_QUOTE : 0) +
    (message.reactions.length > 0 ? REACTIONS_ROW : 0) +
    sum(attachments, attachmentHeight) +
    (attachments.some(({ type }) => ["document", "link", "tag"].includes(type)) ? LINK_CHIPS : 0) +
    (gif ? 168 : 0) +
    (found ? estimateCardBlocksHeight(found.card.blocks, contentWidth) : 0)
  );
}

const sum = <Item>(items: readonly Item[], heightOf: (item: Item) => number) =>
  items.reduce((total, item) => total + heightOf(item), 0);

function countLines(text: string, width: number): number {
  const perLine = Math.max(8, width / CHAR_WIDTH);
  const lines = text.slice(0, MAX_CHARS).split("\n");
  return Math.min(
    MAX_LINES,
    sum(lines, ({ length }) => Math.max(1, Math.ceil(length / perLine))),
  );
}

function attachmentHeight({ type, width, height }: MessageAttachment): number {
  if (type === "file") return FILE_ROW;
  if (type !== "media") return 0;
  if (!width || !height) return MAX_MEDIA;
  return Math.min(MAX_MEDIA, Math.max(40, Math.round((MAX_MEDIA * height) / width)));
}

const estimateCardBlocksHeight = (blocks: readonly CardBlock[], width: number | undefined): number =>
  width === undefined ? 90 + 34 * blocks.length : 50 + sum(blocks, (block) => blockHeight(block, width) + 10);

function blockHeight(block: CardBlock, width: number): number {
  switch (block.t) {
    case "text":
      return Math.max(20, Math.ceil(block.text.length / Math.max(8, width / CHAR_WIDTH)) * 20);
    case "code":
      return Math.min(140, 34 + Math.min(6, block.text.split("\n").length) * 18);
    case "kv":
      return 22 * block.rows.length;
    case "table":
      return 30 + 28 * block.rows.length;
    case "list":
      return 40 * block.items.length;
    case "steps":
      return 36 * block.items.length;
    case "people":
      return 28 * block.items.length;
    case "poll":
      return 32 * block.items.length;
    case "actions":
      return Math.ceil(block.items.length / 3) * 36;
    case "progress":
      return block.text ? 30 : 14;
    case "chart":
      return 40 + (block.text ? 16 : 0) + (block.labels?.length ? 14 : 0);
    case "image":
      return Math.min(360, Math.max(80, Math.round(width / (block.aspect ?? 1.5))));
    case "anim":
      return ANIMATIONS[block.ref] ?? 44;
    case "input":
      return block.multiline ? 88 : 54;
    case "choice":
      return (block.title ? 18 : 0) + Math.ceil(block.options.length / 4) * 30;
    case "checklist":
      return (block.title ? 18 : 0) + 24 * block.options.length;
    case "date":
      return block.title ? 54 : 36;
    case "gauge":
      return block.caption ? 84 : 66;
    default:
      return PLAIN_BLOCKS[block.t];
  }
}

const PLAIN_BLOCKS = {
  header: 22,
  note: 40,
  divider: 1,
  stats: 56,
  chips: 26,
  rating: 22,
  timer: 24,
  select: 54,
  toggle: 32,
  slider: 40,
  stepper: 28,
};
