import { readFileSync } from "node:fs";
import { expect, test, vi } from "vitest";
import { messagePlainText } from "@/entities/messages/plainText";

interface Shown {
  title: string;
  body: string;
  icon: string;
  data: Record<string, string | null>;
  close(): void;
}

const script = readFileSync("public/push-sw.js", "utf8");
const ORIGIN = "https://quillo.test";

/** The push worker in a browser of its own. `marks` stand in the cache storage. */
function startWorker({
  marks = {},
  pages = [],
  search = "",
}: {
  marks?: Record<string, string>;
  pages?: object[];
  search?: string;
} = {}) {
  const listeners: Record<string, (event: object) => void> = {};
  const entries = new Map(Object.entries(marks));
  const shown: Shown[] = [];
  const opened: string[] = [];
  const cache = {
    match: async (path: string) => (entries.has(path) ? new Response(entries.get(path)) : undefined),
    put: async (path: string, answer: Response) => void entries.set(path, await answer.text()),
    delete: async (path: string) => entries.delete(path),
    keys: async () => [],
  };
  const self = {
    location: { origin: ORIGIN, search },
    addEventListener: (name: string, listener: (event: object) => void) => (listeners[name] = listener),
    clients: {
      matchAll: async () => pages,
      openWindow: async (url: string) => void opened.push(url),
    },
    registration: {
      async showNotification(title: string, options: Omit<Shown, "title" | "close">) {
        const notification = {
          title,
          ...options,
          close: () => void shown.splice(shown.indexOf(notification), 1),
        };
        shown.push(notification);
      },
      getNotifications: async () => [...shown],
    },
  };
  new Function("self", "caches", script)(self, { open: async () => cache });
  const hear = async (name: string, event: object) => {
    let work: unknown;
    listeners[name]?.({ ...event, waitUntil: (promise: unknown) => (work = promise) });
    await work;
  };
  return {
    shown,
    opened,
    push: (payload: object) => hear("push", { data: { json: () => payload } }),
    click: (data: object) => hear("notificationclick", { notification: { data, close() {} } }),
  };
}

const titled = (data: object, body = "Привет") => ({ notification: { title: "Обеды", body }, data });

test.each([
  [
    titled({ author_name: "Кира", thread_id: "5", url: "/chats/5" }),
    "Кира — Обеды",
    "Кира: Привет",
    "/chats/5",
  ],
  [
    titled({ stream_title: "Кухня", author_name: "Кира", stream_id: "3", thread_id: "5" }),
    "Кухня › Обеды",
    "Кира: Привет",
    "/streams/3/threads/5",
  ],
  [titled({ stream_id: "3/../..", thread_id: "5?" }), "Обеды", "Привет", "/streams/3%2F..%2F../threads/5%3F"],
  [titled({ url: `${ORIGIN}/chats/5?a#b` }), "Обеды", "Привет", "/chats/5?a#b"],
  [titled({ url: "https://other.test/chats/5" }), "Обеды", "Привет", "/"],
  [titled({ url: "//other.test/5", stream_id: "3" }), "Обеды", "Привет", "/streams/3"],
  [titled({ message_id: "m" }, "thread_message_created"), "Обеды", "", "/"],
  [
    titled({}, "**Смотри**, @[user:7] и `код`:\n> да\n[тут](https://a.test) snake_case_name"),
    "Обеды",
    "Смотри, @пользователь и код:\nда\nтут snake_case_name",
    "/",
  ],
  [titled({}, "```sh\nnpm test\n```"), "Обеды", "npm test", "/"],
  [
    titled({}, '```qlo-card\n{}\n```\n:::qlo-citation{href="a"}\nцитата\n:::\nда'),
    "Обеды",
    "цитата\nда",
    "/",
  ],
  [titled({}, "https://a.test/b.gif"), "Обеды", "🖼️ GIF", "/"],
])("%j is shown as %s: %s", async (payload, title, body, url) => {
  const { push, shown } = startWorker();
  await push(payload);
  expect(shown).toMatchObject([{ title, body, data: { url } }]);
});

test.each([
  "**Созвон тут: https://a.test/_c_/__d__**, в 15:00, список []",
  "> Кто едет?\n> Кому по пути?\n\nЯ, *после* трёх",
  "> 15:30, у входа\n\nда",
  "> 20 000 ₽ — 3 %\n>50 000 ₽ — 5 %\nДоставка даром",
  "Д`Арк, yo`q, `код`, (a+b)*c*d, отель 5*, 4* ^_^ и ^_^",
  "~~~ Ура! ~~~ ~~Завтра~~ ***да***, __Важно__: поправь __init__.py",
])("%j reads as in the notices of pages", async (text) => {
  const { push, shown } = startWorker();
  await push(titled({}, text));
  expect(shown[0]?.body.replaceAll("\n", " ")).toBe(messagePlainText(text));
});

test("the words of its own are those of the page that has registered it", async () => {
  const { push, shown } = startWorker({ search: "?v=1&open=Open&title=New+notification&role=%40role" });
  await push({ data: { message_id: "m" }, notification: { body: "@[role:1] @[user:2] @[constructor:3]" } });
  expect(shown).toMatchObject([
    { title: "New notification", body: "@role @пользователь", actions: [{ title: "Open" }] },
  ]);
});

test("only pictures of the web become icons", async () => {
  const { push, shown } = startWorker();
  for (const author_avatar_url of ["/a.png", "https://a.test/a.png", "javascript:alert(1)"]) {
    await push(titled({ author_avatar_url }));
  }
  expect(shown.map(({ icon }) => icon)).toEqual(["/a.png", "https://a.test/a.png", "/icons/icon-192.png"]);
});

test("what a page has told is told no more, once; what was read isn't either", async () => {
  const { push, shown } = startWorker({
    marks: { "/__qlo-notified/m1": "1", "/__qlo-read-thread/5": "1700000000500" },
  });
  await push({});
  await push(titled({ message_id: "m1" }));
  await push(titled({ message_id: "m2", thread_id: "5", created_at: "1700000000500" }));
  await push(titled({ message_id: "m3", thread_id: "5", created_at: "1700000000" }));
  expect(shown).toEqual([]);
  await push(titled({ message_id: "m1" }));
  await push(titled({ message_id: "m4", thread_id: "5", created_at: "1700000000501" }));
  expect(shown.map(({ data }) => data.messageId)).toEqual(["m1", "m4"]);
});

test("a page in front gets the time to tell it first", async () => {
  vi.useFakeTimers();
  const marks: Record<string, string> = {};
  const { push, shown } = startWorker({ marks, pages: [{ url: `${ORIGIN}/`, visibilityState: "visible" }] });
  const done = push(titled({ message_id: "m1" }));
  await vi.advanceTimersByTimeAsync(900);
  expect(shown).toEqual([]);
  await vi.advanceTimersByTimeAsync(100);
  await done;
  expect(shown).toHaveLength(1);
  vi.useRealTimers();
});

test("what was read or answered elsewhere goes from the screen", async () => {
  const { push, shown } = startWorker();
  const call = { event_type: "call_invite", call_id: "c", thread_id: "5" };
  await push(titled({ message_id: "m1", thread_id: "5", event_type: "thread_message_created" }));
  await push(titled({ message_id: "m2" }));
  await push(titled({ ...call, invite_id: "i1" }));
  await push({ data: { event_type: "notification_dismissed", items: '[{"message_id":"m2"},null]' } });
  await push({ data: { event_type: "notification_dismissed", items: "none" } });
  await push({ data: { ...call, event_type: "call_invite_cancelled", invite_id: "i1" } });
  expect(shown.map(({ data }) => data.messageId)).toEqual(["m1"]);
});

test("a click leads the page in front to the message, or opens one", async () => {
  const told: object[] = [];
  const page = (path: string, visibilityState: string) => ({
    url: ORIGIN + path,
    visibilityState,
    focus: () => Promise.reject(new Error("not allowed")),
    postMessage: (message: object) => told.push({ path, ...message }),
  });
  const pages = [
    page("/call.html?thread=5", "visible"),
    page("/chats/1", "hidden"),
    page("/chats/2", "visible"),
  ];
  const { click, opened } = startWorker({ pages });
  await click({ url: "/chats/5", messageId: "m1" });
  await click({ url: "/" });
  await click({ url: "/chats/1", messageId: null });
  expect(told).toEqual([
    { path: "/chats/2", type: "qlo:push-navigate", url: "/chats/5", messageId: "m1" },
    { path: "/chats/1", type: "qlo:push-navigate", url: "/chats/1", messageId: null },
  ]);
  pages.splice(1);
  await click({ url: "/chats/5", messageId: "m1" });
  await click({ url: "/" });
  expect(opened).toEqual([`${ORIGIN}/chats/5#new-m1`, `${ORIGIN}/`]);
});
