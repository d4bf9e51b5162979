import { expect, test } from "vitest";
import type { ThreadMessage } from "@/entities/messages/records";
import { estimateTimelineItemHeight } from "./itemHeights";
import type { MessageItem } from "./timelineItems";

const attach = (...attachments: object[]) => ({ attachments });
const link = { type: "link" };
const actions = { t: "actions", items: Array.from({ length: 6 }, (_, id) => ({ id: `${id}`, title: "Да" })) };
const card = `\`\`\`qlo-card\n${JSON.stringify({ v: 1, blocks: [actions] })}\n\`\`\``;

test.each<[string, object, Partial<MessageItem>, number | undefined, number]>([
  ["a line", { text: "Да" }, {}, undefined, 130],
  ["a line that goes on, under a new day", {}, { isFirstInGroup: false, dayHeaderTs: 1 }, undefined, 120],
  ["a long text", { text: "а".repeat(1000) }, {}, 800, 130 + 4 * 24],
  ["a wide picture", attach({ type: "media", width: 1000, height: 500 }), {}, 800, 130 + 160],
  ["a picture of unknown size", attach({ type: "media" }), {}, 800, 130 + 320],
  ["links, which share a row", attach(link, link, { type: "tag" }), {}, 800, 130 + 24],
  ["a card with two rows of buttons", { text: card }, {}, 800, 130 + 50 + 72 + 10],
])("%s is about as high as it will be", (_, message, item, width, height) => {
  const view = { text: "", attachments: [], reactions: [], ...message } as unknown as ThreadMessage;
  const row: MessageItem = {
    type: "message",
    key: "1",
    message: view,
    isFirstInGroup: true,
    isLastInGroup: true,
    ...item,
  };
  expect(estimateTimelineItemHeight(row, width)).toBe(height);
});
