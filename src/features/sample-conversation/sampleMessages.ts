import type { MessageAttachment } from "@/entities/attachments/records";
import type { ThreadMessage } from "@/entities/messages/records";

/** Made-up messages for the development pages and for tests. */

export const SAMPLE_VIEWER_ID = "1";
export const SAMPLE_THREAD_ID = "4217";
export const SAMPLE_PEOPLE = [
  { id: "1", name: "Мария Орлова", avatarUrl: null },
  { id: "2", name: "Тимур Ахметов", avatarUrl: null },
  { id: "3", name: "Ольга Ким", avatarUrl: null },
  { id: "4", name: "Константин Преображенский-Воскресенский", avatarUrl: null },
];

const MINUTE = 60_000;
const LAST_MESSAGE_AT = new Date(2026, 2, 12, 18, 40).getTime();

let lastNumber = 0;

/** A plain message of somebody else, with whatever is given instead. */
export function sampleMessage(fields: Partial<ThreadMessage> = {}): ThreadMessage {
  lastNumber += 1;
  const id = fields.id ?? `sample-${lastNumber}`;
  const authorId = fields.authorId ?? "2";
  return {
    id,
    serverId: id,
    threadId: SAMPLE_THREAD_ID,
    text: "Добрый день!",
    type: "message",
    authorId,
    authorName: SAMPLE_PEOPLE.find((person) => person.id === String(authorId))?.name ?? "Гость",
    authorAvatarUrl: null,
    authorDigitalUserId: null,
    authorDigitalUserName: null,
    channelId: null,
    contactId: null,
    createdAt: LAST_MESSAGE_AT + lastNumber,
    updatedAt: null,
    replyToId: null,
    forwardedMessageId: null,
    forwardedFrom: null,
    attachments: [],
    status: "sent",
    isPartial: false,
    threadOrigin: null,
    publishedChannels: null,
    reactions: [],
    reads: [],
    sequence: lastNumber,
    clientMarkerId: null,
    ...fields,
  };
}

/** A picture that needs no server. */
function sampleImage(id: string, width: number, height: number): MessageAttachment {
  const hue = (width * 7 + height * 3) % 360;
  const svg =
    `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">` +
    `<rect width="100%" height="100%" fill="hsl(${hue} 45% 62%)"/>` +
    `<circle cx="70%" cy="35%" r="12%" fill="hsl(${hue} 60% 82%)"/></svg>`;
  const url = `data:image/svg+xml,${encodeURIComponent(svg)}`;
  return { id, type: "media", name: `Снимок ${id}`, extension: "svg", size: svg.length, url, width, height };
}

const LONG_TEXT = Array.from(
  { length: 14 },
  (_, index) =>
    `${index + 1}. Проверили доставку в регионы: сроки держатся, но склад просит ещё один день на приёмку.`,
).join("\n");

/** Each kind of message once: what a conversation repeats. `at` is the place in the conversation. */
const KINDS: ((at: number) => Partial<ThreadMessage>)[] = [
  () => ({ text: "Коллеги, макеты готовы — посмотрите до вечера?" }),
  () => ({
    authorId: "1",
    text: "Смотрю!",
    reads: [{ userId: "2", userName: "Тимур Ахметов", readDate: 1 }],
  }),
  () => ({ authorId: "3", text: "👍" }),
  () => ({
    authorId: "3",
    text: "Осталось три вещи:\n- [x] шапка\n- [ ] **тёмная тема**\n- [ ] отступы на телефоне",
    reactions: [
      { reaction: "🔥", userId: "1", userName: "Мария Орлова", reactionDate: 1 },
      { reaction: "🔥", userId: "2", userName: "Тимур Ахметов", reactionDate: 2 },
      { reaction: "👀", userId: "4", userName: "Константин", reactionDate: 3 },
    ],
  }),
  (at) => ({ authorId: "2", text: "Вот так сейчас", attachments: [sampleImage(`${at}-a`, 960, 640)] }),
  (at) => ({
    authorId: "1",
    text: "Отвечаю по пункту про отступы: возьмём 12.",
    replyToId: `sample-row-${at - 2}`,
  }),
  () => ({
    authorId: "4",
    text: "```ts\nexport const total = (rows: Row[]) => rows.reduce((sum, row) => sum + row.price, 0);\n```",
  }),
  (at) => ({
    authorId: "4",
    text: "",
    attachments: [{ id: `${at}-f`, type: "file", name: "Смета на март", extension: "xlsx", size: 184_320 }],
  }),
  () => ({ authorId: "2", text: "@[user:1], документ здесь: https://example.org/plan?from=chat#march" }),
  () => ({ type: "thread_user_added", authorId: "3", text: "Ольга Ким добавила Константина" }),
  () => ({ authorId: "1", text: LONG_TEXT }),
  (at) => ({
    authorId: "3",
    text: "",
    attachments: [
      sampleImage(`${at}-b`, 480, 720),
      sampleImage(`${at}-c`, 800, 600),
      sampleImage(`${at}-d`, 640, 640),
    ],
  }),
  () => ({ authorId: "2", text: "Поправил и проверил ещё раз.", updatedAt: LAST_MESSAGE_AT }),
];

/** A conversation of every kind of message, the oldest first. The same number gives the same one. */
export function sampleMessages(count: number): ThreadMessage[] {
  return Array.from({ length: count }, (_, at) => {
    const minutesAgo = (count - at) * 2 + Math.floor((count - at) / 20) * 600;
    const kind = KINDS[at % KINDS.length];
    return sampleMessage({
      id: `sample-row-${at}`,
      sequence: at + 1,
      createdAt: LAST_MESSAGE_AT - minutesAgo * MINUTE,
      ...kind?.(at),
    });
  });
}
