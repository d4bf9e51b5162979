import { expect, test } from "vitest";
import type { PinnedMessage } from "@/entities/threads/pinnedMessages";
import type { AttachmentView } from "@/features/conversation/threadData";
import { collectAttachments } from "@/features/conversation/useThreadAttachmentSummary";
import { sampleMessage } from "@/features/sample-conversation/sampleMessages";
import { pinnedMessagePreviewText } from "@/widgets/timeline/pinnedMessages";
import { threadHeaderSubtitle, threadMenuVisibility } from "./headerRules";

const noop = () => {};

test.each<[Parameters<typeof threadHeaderSubtitle>[0], string | undefined]>([
  [{ isChat: true, participantCount: 5, onlineCount: 2 }, "5 участников, 2 в сети"],
  [{ isChat: true, isPersonalChat: true, participantCount: 2, breadcrumb: "Quillo" }, "Quillo"],
  [{ isChat: false, statusName: "В работе", participantCount: 0, breadcrumb: "Quillo" }, "В работе"],
  [{ isChat: false, statusName: "В работе", participantCount: 1 }, "В работе · 1 участник"],
  [{ isChat: false, breadcrumb: "Quillo · #17" }, "Quillo · #17"],
])("under the title of %o stands %s", (parts, expected) => {
  expect(threadHeaderSubtitle(parts)).toBe(expected);
});

test.each([
  [{ canDeleteThread: false }, { showDelete: true, isDeleteEnabled: false }],
  [{ canManageThread: false }, { showDelete: false }],
  [
    { canManageThread: false, canDeleteThread: true },
    { showDelete: true, isDeleteEnabled: true },
  ],
  [{}, { showDelete: true, isDeleteEnabled: true }],
])("who has %o may delete the chat: %o", (rights, expected) => {
  expect(threadMenuVisibility({ onDeleteThread: noop, ...rights })).toMatchObject(expected);
});

test("a file sent twice is listed once, with the message that brought it", () => {
  const file: AttachmentView = { id: "f", type: "file", name: "Смета.pdf" };
  const message = (id: string) => sampleMessage({ id, attachments: [{ ...file, type: "file" }] });
  const listed = collectAttachments([message("1"), message("2")]);
  expect(listed.file).toMatchObject([{ id: "f", fromMessageId: "1" }]);
});

test.each<[string, Partial<PinnedMessage>, string]>([
  ["its text on one line", { text: "Адрес:\n\nСадовая, 12 " }, "Адрес: Садовая, 12"],
  ["a name in place of a mention", { text: "Спросите @[user:7]" }, "Спросите @Вера"],
  [
    "its words without their signs",
    { text: "**Важно:** `npm i` и [план](https://a.example)" },
    "Важно: npm i и план",
  ],
  ["its code, when it has nothing else", { text: "```\nnpm i\n```" }, "npm i"],
  ["its first file", { text: " ", attachments: [{ id: "1", type: "FILE", name: "План.pdf" }] }, "План.pdf"],
  ["a word for anything else", {}, "Вложение"],
])("a pinned message is shown by %s", (_name, fields, expected) => {
  const pin = { text: "", attachments: [], message: {}, ...fields };
  expect(pinnedMessagePreviewText(pin, () => "Вера")).toBe(expected);
});
