import { callCardSignature } from "@/entities/messages/callCard";
import type { MessageItem, SystemItem, TimelineItem } from "./timelineItems";

const versions = new WeakMap<TimelineItem, string>();

/** Changes whenever a row may be drawn otherwise, and so may have another height. */
export function timelineRowVersion(item: TimelineItem): string {
  const known = versions.get(item);
  if (known !== undefined) return known;
  const version = versionOf(item);
  versions.set(item, version);
  return version;
}

function versionOf(item: TimelineItem): string {
  switch (item.type) {
    case "date":
    case "unread":
      return item.type;
    case "work":
      return `work|${item.work.phases.length}`;
    case "typing": {
      const names = item.showNames ? item.users.map(({ user_name }) => user_name).join("\u001f") : "";
      return `typing|${flag(item.showNames)}|${names}`;
    }
    default:
      return messageVersion(item);
  }
}

function messageVersion(item: MessageItem | SystemItem): string {
  const { message } = item;
  return [
    message.updatedAt ?? 0,
    message.status,
    message.replyToId ?? "",
    reactionCounts(item),
    message.attachments.map(({ id, type }) => `${id}/${type}`).join(),
    item.type === "system"
      ? "sys"
      : `${flag(item.isFirstInGroup)}${flag(item.isLastInGroup)}|${item.dayHeaderTs ?? ""}`,
    flag(message.publishedChannels?.length) + flag(message.threadOrigin),
    callCardSignature(message.callCard),
    message.scopeStreamId ?? "",
    flag(message.replyQuoteUnavailable),
  ].join("|");
}

function reactionCounts({ message }: MessageItem | SystemItem): string {
  if (message.reactions.length === 0) return "";
  const counts = new Map<string, number>();
  for (const { reaction } of message.reactions) counts.set(reaction, (counts.get(reaction) ?? 0) + 1);
  return [...counts]
    .map(([reaction, count]) => `${reaction}:${count}`)
    .sort()
    .join();
}

const flag = (value: unknown) => (value ? "1" : "0");
