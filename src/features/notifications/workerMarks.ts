import { readPageAddress } from "@/shared/lib/routes/pageAddress";
import { asNonBlankText, asRecord } from "@/shared/lib/wire/fields";

/** What the page and its push worker tell each other, so that a message is not shown by both. */
const NOTIFIED_CACHE = "qlo-notified-messages";
const NOTIFIED_PATH = "/__qlo-notified/";
const MAX_NOTIFIED = 200;
/** The worker's own. Its notification may be gone again when a page looks for it. */
const PUSHED_CACHE = "qlo-pushed-messages";
const PUSHED_PATH = "/__qlo-pushed/";
const READ_CACHE = "qlo-read-threads";
const READ_PATH = "/__qlo-read-thread/";
const READ_LIFETIME_MS = 3_600_000;

/** The mark is a convenience: without it the user is told twice. */
export async function markNotifiedForWorker(messageId: string): Promise<void> {
  try {
    const cache = await caches.open(NOTIFIED_CACHE);
    await cache.put(NOTIFIED_PATH + encodeURIComponent(messageId), new Response(String(Date.now())));
    const marks = await cache.keys();
    await Promise.all(marks.slice(0, -MAX_NOTIFIED).map((mark) => cache.delete(mark)));
  } catch {
    // No storage here, or it is full.
  }
}

export async function wasShownByWorker(messageId: string): Promise<boolean> {
  try {
    const cache = await caches.open(PUSHED_CACHE);
    return (await cache.match(PUSHED_PATH + encodeURIComponent(messageId))) !== undefined;
  } catch {
    return false;
  }
}

export async function markThreadsReadForWorker(threadIds: readonly string[], now: number): Promise<void> {
  if (typeof caches === "undefined") return;
  const cache = await caches.open(READ_CACHE);
  const written = new Set(threadIds.map((id) => READ_PATH + encodeURIComponent(id)));
  await Promise.all([...written].map((path) => cache.put(path, new Response(String(now)))));
  for (const mark of await cache.keys()) {
    if (written.has(new URL(mark.url).pathname)) continue;
    const readAt = Number((await (await cache.match(mark))?.text()) || Number.NaN);
    if (!(now - readAt <= READ_LIFETIME_MS)) await cache.delete(mark);
  }
}

async function listWorkerNotifications() {
  const registrations = (await navigator.serviceWorker?.getRegistrations()) ?? [];
  const lists = registrations.map(async (registration) =>
    (await registration.getNotifications()).map((notification) => ({ registration, notification })),
  );
  return (await Promise.all(lists)).flat();
}

export async function closeWorkerNotifications(threadIds: ReadonlySet<string>): Promise<void> {
  for (const { notification } of await listWorkerNotifications()) {
    if (isAboutThread(notification.data, threadIds)) notification.close();
  }
}

/** Without a sound; null closes it. */
export async function changeWorkerNotification(messageId: string, text: string | null): Promise<void> {
  for (const { registration, notification } of await listWorkerNotifications()) {
    const { title, body, icon, tag, data } = notification;
    if (asRecord(data)?.messageId !== messageId || body === text) continue;
    if (text === null) notification.close();
    else await registration.showNotification(title, { body: text, icon, tag, data, silent: true });
  }
}

/** Where only the message is named, the thread is found in the address. */
export function isAboutThread(data: unknown, threadIds: ReadonlySet<string>): boolean {
  const wire = asRecord(data);
  const threadId = asNonBlankText(wire?.threadId)?.trim();
  if (threadId) return threadIds.has(threadId);
  if (!asNonBlankText(wire?.messageId) && !asNonBlankText(wire?.message_id)) return false;
  try {
    const { pathname } = new URL(String(wire?.url), "http://page");
    const { path } = readPageAddress(pathname);
    return path.split("/").some((segment) => threadIds.has(decodeURIComponent(segment)));
  } catch {
    return false;
  }
}
