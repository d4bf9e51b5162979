import { sharedAppOf } from "../fencedBlocks.ts";
import { newId } from "../ids.ts";
import type { Message, Thread } from "../records.ts";
import { announceThread } from "../topics.ts";
import type { World } from "../world.ts";
import { announceUpdate } from "./messageEvents.ts";

/** The mark behind an address belongs to the sentence. */
const LINK = /(?:https?:\/\/|\bwww\.)[^\s<>)\]]*[^\s<>)\].,;:!?]/gi;

const linksIn = (text: string | null) =>
  (text?.match(LINK) ?? [])
    .map((link) => link.replace(/^www\./i, "http://$&"))
    .filter((link) => URL.canParse(link));

export function collectTagsAndLinks(world: World, thread: Thread, message: Message): void {
  if (message.type !== "message") return;
  const tell = (event: string) => announceThread(world, thread, event, { thread_id: thread.id });
  collectLinks(world, thread, message);
  for (const [, tag] of message.text?.matchAll(/(?:^|\s)#([\p{L}\p{N}_]{2,40})/gu) ?? []) {
    const known = thread.tags.find((other) => other.tag === tag);
    if (known && !message.scopeStreamId) delete known.toldIn;
    if (!tag || known) continue;
    thread.tags.push({ id: newId(), tag, ...(message.scopeStreamId && { toldIn: message.id }) });
    tell("thread_tag_added");
  }
  const app = sharedAppOf(message);
  if (app) {
    thread.apps.push(app);
    announceThread(world, thread, "thread_app_added", { thread_id: thread.id, app });
  }
  if (message.attachments.some(({ type }) => type === "MEDIA")) tell("thread_media_added");
  if (message.attachments.some(({ type }) => type === "FILE")) tell("thread_file_added");
}

function collectLinks(world: World, thread: Thread, message: Message, before: string | null = null): void {
  const known = linksIn(before);
  for (const link of linksIn(message.text)) {
    if (known.includes(link)) continue;
    thread.links.push({ id: newId(), link, messageId: message.id });
    announceThread(world, thread, "thread_link_added", { thread_id: thread.id });
  }
}

/** A changed text keeps neither the card nor the listed links of addresses that it has lost. */
export function renewLinks(world: World, thread: Thread, message: Message, before: string): void {
  if (message.type !== "message") return;
  const links = linksIn(message.text);
  const page = message.extras.web_page as { url: string } | null | undefined;
  if (page && !links.includes(page.url)) delete message.extras.web_page;
  const rest = thread.links.filter(({ link, messageId }) => messageId !== message.id || links.includes(link));
  if (rest.length < thread.links.length) {
    thread.links = rest;
    announceThread(world, thread, "thread_link_removed", { thread_id: thread.id });
  }
  collectLinks(world, thread, message, before);
  previewLink(world, thread, message);
}

/** The client names its own places itself, and opens them without leaving the page. */
const pageIn = (world: World, text: string | null) =>
  linksIn(text).find((link) => {
    const { hostname, pathname } = new URL(link);
    return hostname !== world.webDomain && !pathname.endsWith(".gif");
  });

/** What stands behind a link is known a moment later; null is a card that the author has removed. */
export function previewLink(world: World, thread: Thread, message: Message): void {
  if (!pageIn(world, message.text) || message.extras.web_page !== undefined) return;
  world.later(1000, () => {
    const url = pageIn(world, message.text);
    if (!url || thread.log.get(message.id) !== message || message.extras.web_page !== undefined) return;
    const host = new URL(url).hostname;
    message.extras.web_page = {
      url,
      site_name: host,
      title: `Страница на ${host}`,
      description: "",
      image: null,
    };
    announceUpdate(world, thread, message);
  });
}
