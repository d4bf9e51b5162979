/*
 * Searches a world on behalf of one user and groups the hits by type. The query is split into
 * folded words once and shared by the finders, which narrow the data to what this user may find,
 * match it and return one function per hit. Only the functions on the requested page are run, so
 * the total is exact while costly views are built just for what is shown. Snippets are cut from
 * the original text at positions found in the folded one.
 */
import { installationsOf } from "./apps.ts";
import { withoutBlocks } from "./fencedBlocks.ts";
import type { Json, Message, Thread } from "./records.ts";
import { seesThread, streamOfViewer, visibleMessages } from "./rights.ts";
import { peerOf, threadTitle } from "./views/chats.ts";
import { chatsOf, knownPeople } from "./views/overview.ts";
import { authorName } from "./views/people.ts";
import type { Person, World } from "./world.ts";

/** As hardly anybody writes "ё", and nobody has the signs of Uzbek names on a keyboard. */
export const fold = (text: string) =>
  text
    .toLocaleLowerCase("ru")
    .replaceAll("ё", "е")
    .replace(/[`´ʹʻʼ‘’]/g, "'");
/**
 * The ampersand goes first; otherwise the "&" of a fresh "&lt;" would be escaped a second time.
 */
const escapeHtml = (text: string) =>
  text.replaceAll("&", "&amp;").replaceAll("<", "&lt;").replaceAll(">", "&gt;");

/** Whoever reads a mention sees the name. */
const withNames = (world: World, text: string) =>
  text.replace(/@\[user:([^\]]+)\]/g, (token, id) => world.people.get(id)?.name ?? token);

/** Little enough before the match for it to be seen in the two lines of a narrow row. */
const BEFORE = 28;
/**
 * Characters kept after the first word's match.
 */
const AFTER = 100;

/** Finds texts that hold every word of a query, and cuts out the place where the first one stands. */
class Query {
  readonly words: string[];

  constructor(text: string) {
    // The filter drops the empty pieces that spaces at either end leave, and an empty query
    // becomes an empty list.
    this.words = fold(text).split(/\s+/).filter(Boolean);
  }

  /**
   * Words may stand in any order and inside other words: "елк нов" matches "Новая ёлка". A query
   * without words matches nothing, not everything.
   */
  matches(text: string | null | undefined): boolean {
    const folded = fold(text ?? "");
    return this.words.length > 0 && this.words.every((word) => folded.includes(word));
  }

  /**
   * Positions from the folded text cut the original, so `fold` has to keep lengths: its
   * replacements are one character for one, and new ones must be too.
   */
  snippet(text: string): string {
    const [word = ""] = this.words;
    // The first word can be missing, for instance when a message matched through a mentioned name;
    // the snippet then starts at the beginning. For a match at 50 the window opens at 22, and a
    // space at offset 5 in it moves the start to 28. Without a space the start stays at 22.
    const at = Math.max(fold(text).indexOf(word), 0);
    // From the start of a word, where there is one.
    const from = at <= BEFORE ? 0 : at - BEFORE + text.slice(at - BEFORE, at).indexOf(" ") + 1;
    // This may lie past the end, which `slice` tolerates; the closing dots appear only if text is
    // really left over.
    const to = at + word.length + AFTER;
    let rest = text.slice(from, to);
    let marked = from > 0 ? "…" : "";
    // Marks every occurrence of every word within the cut. Each round drops what it has handled,
    // and as no word is empty the rest keeps shrinking until nothing matches. Escaping comes after
    // the slicing, so that words are looked for in the plain text and the em tags stay the only
    // markup.
    for (let next = this.firstIn(rest); next; next = this.firstIn(rest)) {
      marked += `${escapeHtml(rest.slice(0, next.at))}<em>${escapeHtml(rest.slice(next.at, next.end))}</em>`;
      rest = rest.slice(next.end);
    }
    return `${marked}${escapeHtml(rest)}${to < text.length ? "…" : ""}`;
  }

  /**
   * Finds the earliest match of any word. If two begin at the same place the one typed first wins,
   * as the sort is stable: "пир пирог" marks just "пир".
   */
  private firstIn(text: string): { at: number; end: number } | undefined {
    const folded = fold(text);
    return this.words
      .map((word) => ({ at: folded.indexOf(word), end: folded.indexOf(word) + word.length }))
      .filter(({ at }) => at >= 0)
      .sort((a, b) => a.at - b.at)[0];
  }
}

interface Search {
  world: World;
  userId: string;
  query: Query;
  /** Only in this thread. */
  thread: Thread | null;
}

/**
 * Goes by the right to see a thread, not by membership, so guests find theirs too.
 */
const streamThreads = ({ world, userId, thread }: Search) =>
  [...world.threads.values()].filter(
    (other) =>
      other.type === "STREAM_THREAD" && (!thread || other === thread) && seesThread(world, other, userId),
  );

/**
 * Conversations over a bridge are found only by those who are in them.
 */
const dialogs = ({ world, userId, thread }: Search) =>
  [...world.threads.values()].filter(
    (other) => other.outside && (!thread || other === thread) && other.userIds.includes(userId),
  );

const chats = ({ world, userId, thread }: Search) =>
  chatsOf(world, userId).filter((chat) => !thread || chat === thread);

/** With several workspaces a chat outside of streams is found as the others are. */
const threadsAndRooms = (search: Search) =>
  search.world.kind === "registry" ? [...streamThreads(search), ...chats(search)] : streamThreads(search);

/** A guest is in none of the thread's streams, and opens it under the first. */
const streamIdOf = (world: World, thread: Thread, userId: string) =>
  streamOfViewer(world, thread, userId)?.id ?? thread.placements[0]?.streamId ?? null;

/**
 * Matches what a reader sees: mentions count as names, and fenced blocks are left out. The type
 * check keeps entries such as pressed card buttons out. Hits from all threads are sorted together,
 * newest first.
 */
function messagesIn(
  { world, userId, query }: Search,
  threads: Thread[],
): { thread: Thread; message: Message }[] {
  return threads
    .flatMap((thread) =>
      visibleMessages(world, thread, userId)
        .filter(
          ({ text, type }) =>
            type.endsWith("message") && query.matches(withNames(world, withoutBlocks(text))),
        )
        .map((message) => ({ thread, message })),
    )
    .sort((a, b) => b.message.createdAt - a.message.createdAt);
}

/**
 * The place is described by the thread's type: a chat gets `chat_type`, anything else a stream id.
 * `text` is the raw message, while the snippet leaves out the blocks.
 */
function messageHit({ world, userId, query }: Search, thread: Thread, message: Message): Json {
  const text = message.text ?? "";
  return {
    id: message.id,
    message_id: message.id,
    thread_id: thread.id,
    ...(thread.outside
      ? { bridge_id: thread.outside.bridgeId, bridge_thread_id: thread.outside.dialogId }
      : {}),
    ...(!thread.type.endsWith("_CHAT")
      ? { stream_id: streamIdOf(world, thread, userId), from_room: false }
      : { chat_type: thread.type }),
    text,
    snippet: query.snippet(withoutBlocks(text)),
    created_date: message.createdAt,
    author_names: message.author ? [authorName(world, message.author)] : [],
    author_user_ids: message.author ? [message.author.id] : [],
  };
}

function personHit({ world, userId }: Search, person: Person): Json {
  // Looks through the user's chats for the one with this person; null means that there is none
  // yet.
  const chat = chatsOf(world, userId).find((other) => peerOf(other, userId)?.id === person.id);
  return {
    user_id: person.id,
    username: person.username,
    name: person.name,
    avatar_url: person.avatarUrl,
    personal_chat_id: chat?.id ?? null,
    is_digital: false,
    invited: false,
    is_blocked: world.blocks.get(userId)?.has(person.id) ?? false,
    is_blocked_by: world.blocks.get(person.id)?.has(userId) ?? false,
    in_environment: world.roles.has(person.id),
  };
}

/**
 * Each finder does the filtering and sorting at once, for the whole result, and leaves building
 * the hit to the returned functions. A new finder must keep to this, as the total is the length of
 * its list.
 */
const FINDERS: Record<string, (search: Search) => (() => Json)[]> = {
  threads: (search) =>
    threadsAndRooms(search)
      .map((thread) => ({ thread, title: threadTitle(search.world, thread, search.userId) }))
      .filter(({ title }) => search.query.matches(title))
      .sort((a, b) => b.thread.updatedAt - a.thread.updatedAt)
      .map(({ thread, title }) => () => ({
        id: thread.id,
        title,
        from_room: thread.type !== "STREAM_THREAD",
        author_name: search.world.people.get(thread.createdBy)?.name ?? "",
        snippet: search.query.snippet(title),
        stream_id: streamIdOf(search.world, thread, search.userId),
        updated_date: thread.updatedAt,
        created_date: thread.createdAt,
      })),
  // Covers threads and bridged conversations. In a registry world `threadsAndRooms` adds chats, so
  // their messages turn up both here and under `chat_messages`.
  comments: (search) =>
    messagesIn(search, [...threadsAndRooms(search), ...dialogs(search)]).map(
      ({ thread, message }) =>
        () =>
          messageHit(search, thread, message),
    ),
  chat_messages: (search) =>
    messagesIn(search, chats(search)).map(
      ({ thread, message }) =>
        () =>
          messageHit(search, thread, message),
    ),
  chats: (search) =>
    chats(search)
      .map((chat) => ({ id: chat.id, name: threadTitle(search.world, chat, search.userId) }))
      .filter(({ name }) => search.query.matches(name))
      .map((hit) => () => hit),
  // Here membership decides: a stream the user is not in is not found.
  streams: ({ world, userId, query }) =>
    [...world.streams.values()]
      .filter((stream) => stream.userIds.includes(userId) && query.matches(stream.title))
      .map(({ id, title }) => () => ({ id, name: title })),
  // People the user knows are found by name or username, strangers by username alone, and the user
  // not at all.
  users: (search) => {
    const { world, userId, query } = search;
    const known = knownPeople(world, userId);
    const people = [...world.people.values()].filter(
      ({ id, name, username }) =>
        id !== userId &&
        ((known.has(id) && query.matches(name)) || (username !== null && query.matches(username))),
    );
    // Bots match by name for everybody and come after all people, which matters for paging.
    const bots = [...world.bots.values()].filter(({ name }) => query.matches(name));
    return [
      ...people.map((person) => () => personHit(search, person)),
      ...bots.map((bot) => () => ({
        user_id: bot.id,
        username: null,
        name: bot.name,
        avatar_url: bot.avatarUrl,
        is_digital: true,
        is_blocked: false,
        is_blocked_by: false,
        invited: false,
        in_environment: true,
        personal_chat_id:
          chatsOf(world, userId).find((chat) => peerOf(chat, userId)?.id === bot.id)?.id ?? null,
      })),
    ];
  },
  attachments: (search) => {
    const { world, userId, query } = search;
    const threads = [...streamThreads(search), ...chats(search)];
    return threads.flatMap((thread) =>
      visibleMessages(world, thread, userId).flatMap((message) =>
        message.attachments
          .filter(({ name, extension }) => query.matches(`${name}.${extension}`))
          .map((file) => () => ({
            id: file.id,
            name: file.name,
            extension: file.extension,
            type: file.type,
            size: file.size ?? file.content.bytes().length,
            snippet: query.snippet(file.name),
            author_names: message.author ? [authorName(world, message.author)] : [],
            stream_id: streamIdOf(world, thread, userId),
            thread_id: thread.id,
            source: thread.type === "STREAM_THREAD" ? "stream" : "chat",
            message_id: message.id,
            created_date: message.createdAt,
          })),
      ),
    );
  },
  // Matches the installation's own name or any of its catalogue names. Without a catalogue entry
  // its own name stands in under "ru", so the hit has the same shape either way.
  installations: ({ world, userId, query }) =>
    installationsOf(world, userId).flatMap((installation) => {
      const { catalogId, id, name } = installation;
      const catalogName = world.apps.catalog.get(catalogId ?? "")?.name ?? { ru: name };
      const isFound = [name, ...Object.values(catalogName)].some((text) => query.matches(text));
      return isFound ? [() => ({ id, name, catalog_name: catalogName })] : [];
    }),
};

/**
 * Pages each type separately: `limit` is shared, while `skipOf` gives the offset per type. With 25
 * hits and a limit of 10, skipping 10 leaves more to come, and skipping 20 returns the last 5 with
 * `has_more` false.
 */
export function searchAll(
  world: World,
  userId: string,
  text: string,
  types: readonly string[],
  thread: Thread | null,
  limit: number,
  skipOf: (type: string) => number,
): Json {
  const search: Search = { world, userId, query: new Query(text), thread };
  const groups: Json = {};
  for (const type of types) {
    const hits = FINDERS[type]?.(search);
    // A type without a finder is left out of the answer, whereas one without hits gets an empty
    // group.
    if (!hits) continue;
    const skip = skipOf(type);
    groups[type] = {
      items: hits.slice(skip, skip + limit).map((view) => view()),
      total: hits.length,
      has_more: skip + limit < hits.length,
      ...(type === "users" ? { username_rate_limited: false } : {}),
    };
  }
  return groups;
}
