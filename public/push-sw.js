// Shows what the push service sends while no page of the client has told it. The browser starts this file by itself,
// without the client: all it knows comes with the push, or from the marks that pages leave in the cache storage.

/** Nobody's name is known here. Whoever registers this file hands over the words of the user's language. */
const WORDS = new Map([
  ["title", "Новое уведомление"],
  ["open", "Открыть"],
  ["user", "@пользователь"],
  ["agent", "@агент"],
  ["digital_user", "@приложение"],
  ["role", "@роль"],
  ["document", "Документ"],
  ["contact", "Контакт"],
  ["thread", "Связь"],
  ...new URLSearchParams(self.location.search),
]);
const DEFAULT_TITLE = WORDS.get("title");
const DEFAULT_ICON = "/icons/icon-192.png";

/** Written by pages, see `workerMarks`. */
const NOTIFIED_CACHE = "qlo-notified-messages";
const NOTIFIED_PATH = "/__qlo-notified/";
const READ_CACHE = "qlo-read-threads";
const READ_PATH = "/__qlo-read-thread/";
/** Written here, for pages that hear of the message later. */
const PUSHED_CACHE = "qlo-pushed-messages";
const PUSHED_PATH = "/__qlo-pushed/";
const MAX_PUSHED = 200;

/** A page in front knows what the user looks at, and hears of the message at about the same time. */
const PAGE_HEAD_START_MS = 1000;

/** The service sends them where it has no text. */
const EVENT_NAMES = [
  "thread_message_created",
  "thread_message_updated",
  "thread_created",
  "thread_updated",
  "channel_message_created",
];

self.addEventListener("install", () => self.skipWaiting());
self.addEventListener("activate", (event) => event.waitUntil(self.clients.claim()));
self.addEventListener("push", (event) => event.waitUntil(receivePush(readPayload(event.data))));
self.addEventListener("notificationclick", (event) => {
  event.notification.close();
  event.waitUntil(openTarget(event.notification.data));
});

function readPayload(body) {
  try {
    return asObject(body?.json());
  } catch {
    return {};
  }
}

async function receivePush(payload) {
  const data = asObject(payload.data);
  const eventType = firstText(data.event_type);
  if (eventType === "notification_dismissed") {
    const ids = readDismissedIds(data.items);
    return closeNotificationsWhere((shown) => ids.has(firstText(shown.message_id, shown.messageId)));
  }
  if (eventType === "call_invite_cancelled") return closeNotificationsWhere(dismissCallInvite(payload));

  const { title, ...options } = parsePushPayload(payload);
  const { messageId, url, threadId } = options.data;
  if (!options.body && !messageId && url === "/" && title === DEFAULT_TITLE) return;
  if (messageId && (await listPages()).some(isInFront)) {
    await new Promise((resolve) => setTimeout(resolve, PAGE_HEAD_START_MS));
  }
  const [isTold, readAt] = await Promise.all([wasNotifiedByPage(messageId), readThreadAtMs(threadId)]);
  if (isTold || isReadAfterPublish(publishedAtOf(data), readAt)) return;
  await rememberPushed(messageId);
  await self.registration.showNotification(title, options);
}

function parsePushPayload(payload) {
  const data = asObject(payload.data);
  const notification = asObject(payload.notification);
  const messageId = firstText(data.message_id);
  const tag = firstText(messageId, payload.messageId, payload.fcmMessageId);
  const publishedAt = Number(data.created_at || data.createdAt);
  return {
    title: buildTitle(data, notification),
    body: buildBody(data, notification),
    icon:
      safeIcon(firstText(data.author_avatar_url, data.authorAvatarUrl, notification.icon)) || DEFAULT_ICON,
    badge: DEFAULT_ICON,
    // The same message again takes the place of the first notification.
    ...(tag && { tag, renotify: true }),
    ...(publishedAt >= 1e12 && Number.isFinite(publishedAt) && { timestamp: publishedAt }),
    actions: [{ action: "open", title: WORDS.get("open") }],
    data: {
      url: buildTargetUrl(data, notification),
      messageId: messageId || null,
      message_id: messageId || null,
      threadId: firstText(data.thread_id, data.threadId) || null,
      eventType: firstText(data.event_type) || null,
      inviteId: firstText(data.invite_id) || null,
      callId: firstText(data.call_id) || null,
    },
  };
}

function buildTitle(data, notification) {
  const chat = firstText(notification.title, data.title);
  const stream = firstText(data.stream_title, data.streamTitle);
  const author = firstText(data.author_name, data.authorName);
  if (stream && chat) return `${stream} › ${chat}`;
  if (author && chat) return `${author} — ${chat}`;
  return chat || DEFAULT_TITLE;
}

function buildBody(data, notification) {
  const sent = firstText(notification.body, data.body);
  const isEventName = EVENT_NAMES.includes(sent) || (sent.length > 20 && /^[a-z]+(_[a-z]+)+$/.test(sent));
  const text = isEventName ? "" : stripMarkdown(sent);
  const author = firstText(data.author_name, data.authorName);
  return author && text ? `${author}: ${text}` : text;
}

/** "> 5 %" means more than that, unless an answer stands below an empty line. */
const QUOTE_SIGNS = /^(?:[ \t]*>(?![=:]| ?\d(?!\d{0,2}[.)][ \t])))+[ \t]*/gm;
const QUOTE_BEFORE_ANSWER = /^\s*(?:>(?![=:]| ?\d)[^\n]*\n\s*|(?:> ?\d[^\n]*\n)+[ \t\r]*\n\s*)+(?=[^\s>])/;

const MEANT_AS_TYPED = /https?:\/\/[^\s«»]*[\p{L}\p{N}/]|(?<!_)__[a-z]\w*(?<!_)__(?!_)/giu;

/** The words of the client's own notifications, see `messagePlainText`. Here lines stay, and lists need no signs. */
function stripMarkdown(text) {
  const label = (_, type) => WORDS.get(type.toLowerCase()) ?? "";
  const shift = (by) => (sign) => String.fromCharCode(sign.charCodeAt(0) + by);
  return (
    text
      .replace(/@\[(\w+):[^\]]*\]/g, label)
      .replace(/@(user|agent|digital_user):[\da-f-]{36}/gi, label)
      .replace(/\[\[(\w+):[^\]]*\]\]/g, label)
      .replace(/```qlo-[\s\S]*?```/g, "")
      .replace(QUOTE_BEFORE_ANSWER, "")
      .replace(/:::qlo-citation\{[^}]*\}\s*([\s\S]*?)\s*(?::::|$)/g, "$1")
      .replace(/```(?:[\w#+.-]*[ \t\r]*\n)?([\s\S]*?)```/g, "$1")
      .replace(/^\s*https:\/\/\S+\.gif\s*$/i, "🖼️ GIF")
      .replace(/(?<![\p{L}\p{N}])`([^`]+)`|`([^`]+)`(?![\p{L}\p{N}])/gu, "$1$2")
      .replace(/!?\[([^\]]*)\]\([^)]*\)/g, "$1")
      .replace(/^#{1,6}[ \t]+/gm, "")
      .replace(QUOTE_SIGNS, "")
      .replace(/^[ \t]*(?:[-*+]|\d+\.)[ \t]+/gm, "")
      // What looks like a mark in an address, or in "__init__", is none.
      .replace(MEANT_AS_TYPED, (name) => name.replace(/[*_~]/g, shift(0xe000)))
      .replace(/(\*\*|__)([\s\S]+?)\1/g, "$2")
      .replace(/(?<![\\\p{L}\p{N}_*^)\]])\*(?!\s)([^*_\n]+)\*(?![\p{L}\p{N}_([])/gu, "$1")
      .replace(/(?<![\\\p{L}\p{N}_*^])_(?!\s)([^*_\n]+)_(?![\p{L}\p{N}_])/gu, "$1")
      .replace(/(?<!~)~~(?!~)([\s\S]+?)~~(?!~)/g, "$1")
      .replace(/[\ue02a\ue05f\ue07e]/g, shift(-0xe000))
      .replace(/^-{3,}$/gm, "")
      .replace(/\n{2,}/g, "\n")
      .trim()
  );
}

/** The client leads these addresses on to those of today. */
function buildTargetUrl(data, notification) {
  const sent = firstText(data.url, data.click_action, data.clickAction, notification.click_action);
  const part = (...names) => encodeURIComponent(firstText(...names.map((name) => data[name])));
  const [bridge, dialog] = [part("bridge_id"), part("external_thread_id")];
  const [stream, thread] = [part("stream_id", "streamId"), part("thread_id", "threadId")];
  const path = sameOriginPath(sent);
  if (path) return path;
  if (bridge && dialog) return `/bridges/${bridge}/${dialog}`;
  if (stream) return thread ? `/streams/${stream}/threads/${thread}` : `/streams/${stream}`;
  return "/";
}

function sameOriginPath(address) {
  if (/^\/(?![/\\])/.test(address)) return address;
  try {
    const { origin, pathname, search, hash } = new URL(address);
    return origin === self.location.origin ? pathname + search + hash : "";
  } catch {
    return "";
  }
}

const safeIcon = (address) => (/^[a-z][\w+.-]*:/i.test(address) && !/^https?:/i.test(address) ? "" : address);

/** One mark stops one push. */
async function wasNotifiedByPage(messageId) {
  if (!messageId) return false;
  try {
    const cache = await caches.open(NOTIFIED_CACHE);
    return await cache.delete(NOTIFIED_PATH + encodeURIComponent(messageId));
  } catch {
    return false;
  }
}

async function rememberPushed(messageId) {
  if (!messageId) return;
  try {
    const cache = await caches.open(PUSHED_CACHE);
    await cache.put(PUSHED_PATH + encodeURIComponent(messageId), new Response(String(Date.now())));
    const marks = await cache.keys();
    await Promise.all(marks.slice(0, -MAX_PUSHED).map((mark) => cache.delete(mark)));
  } catch {
    // Without it the user may be told twice.
  }
}

async function readThreadAtMs(threadId) {
  if (!threadId) return Number.NaN;
  try {
    const mark = await (await caches.open(READ_CACHE)).match(READ_PATH + encodeURIComponent(threadId));
    return Number((await mark?.text()) || Number.NaN);
  } catch {
    return Number.NaN;
  }
}

/** Some pushes tell it in seconds. */
function publishedAtOf(data) {
  const sent = Number(data.created_at || data.createdAt);
  if (!(sent >= 1e9)) return Number.NaN;
  return sent < 1e12 ? sent * 1000 : sent;
}

const isReadAfterPublish = (publishedAt, readAt) => publishedAt <= readAt;

async function closeNotificationsWhere(isGone) {
  const shown = await self.registration.getNotifications().catch(() => []);
  for (const notification of shown) if (isGone(asObject(notification.data))) notification.close();
}

function readDismissedIds(items) {
  try {
    const list = JSON.parse(items);
    return new Set(list.map((item) => firstText(asObject(item).message_id)).filter(Boolean));
  } catch {
    return new Set();
  }
}

/** Whether a notification is the ringing of the invitation that is over. */
function dismissCallInvite(payload) {
  const { data } = parsePushPayload(payload);
  return (shown) => {
    if (data.inviteId && data.inviteId === shown.inviteId) return true;
    if (data.callId && data.callId === shown.callId && !shown.messageId) return true;
    const isSamePlace =
      (data.threadId && data.threadId === shown.threadId) || (data.url !== "/" && data.url === shown.url);
    return isSamePlace && (shown.eventType === "call_invite" || (!shown.eventType && !shown.messageId));
  };
}

async function openTarget(data) {
  const { url = "/", messageId } = asObject(data);
  const target = new URL(url, self.location.origin);
  if (target.origin !== self.location.origin) return;

  const pages = await listPages();
  const page = pages.find(({ url }) => url === target.href) ?? pages.find(isInFront) ?? pages[0];
  if (!page) {
    // A page that is there gets it told apart.
    if (messageId && url !== "/" && !target.hash) target.hash = `new-${messageId}`;
    return self.clients.openWindow(target.href);
  }
  // Some browsers don't let it come to the front, and it still has to show the message.
  await page.focus().catch(() => {});
  // What is about no place in particular leaves the page where it is.
  if (url === "/") return;
  page.postMessage({
    type: "qlo:push-navigate",
    url: target.pathname + target.search + target.hash,
    messageId: messageId || null,
  });
}

async function listPages() {
  const windows = await self.clients.matchAll({ type: "window", includeUncontrolled: true });
  // The window of a call shows nothing else.
  return windows.filter(({ url }) => new URL(url).pathname !== "/call.html");
}

const isInFront = ({ visibilityState }) => visibilityState === "visible";

function firstText(...values) {
  for (const value of values) if (typeof value === "string" && value.trim()) return value.trim();
  return "";
}

function asObject(value) {
  return typeof value === "object" && value !== null && !Array.isArray(value) ? value : {};
}
