import { hashKey, type Query, type QueryKey, type QueryState } from "@tanstack/react-query";
import type { PersistedClient, Persister } from "@tanstack/react-query-persist-client";
import type { IDBPDatabase } from "idb";
import { whenIdle } from "../async/whenIdle";
import { isDetachedWindow } from "../detachedWindow/detachedWindowStore";
import { isAgentWindowPath } from "../routes/parsers";
import { claimPage, pageOwner, sessionIdentityKey } from "../session/identity";
import { defineDatabase, openDatabase } from "../storage/database";
import { asNumber, asRecord, asText } from "../wire/fields";
import { isAccessLostError } from "./errorPolicy";
import { queryClient } from "./queryClient";
import { messageKindOf, queryKindOf } from "./queryKinds";
import { isPaged, shapePersistedClient } from "./shapePersistedClient";
import { stringifyClient } from "./stringifyClient";

const DATABASE = "keyval-store";
const STORE = "keyval";
const KEY_PREFIX = "qlo-rq-";
const WRITE_EVERY_MS = 2000;
const REWRITE_SAME_AFTER_MS = 60 * 60_000;
/** Some 20,000 chats. The database takes more, but a start waits until it has read the copy. */
const MAX_CHARACTERS = 20_971_520;

// No query starts until the copy is read, or given up.
const withDatabase = defineDatabase(DATABASE, { store: STORE, limitMs: 3000 });

let pending: { client: PersistedClient; key: string } | null = null;
let written: { signature: string; key: string; at: number } | null = null;
/** Set while something is pending. */
let timer: ReturnType<typeof setTimeout> | undefined;
/** Opened anew for each write. The last one stays until then: a page that is being left has no time to open one. */
let connection: IDBPDatabase | null = null;
let isListening = false;
/** Larger than any copy may be, and a cache that large hardly shrinks: this page writes none any more. */
let isOutgrown = false;
/** Raised when a session ends: a write that began before must not land after. */
let epoch = 0;
/** What this page started from, by the hash of its key. */
let restored = new Map<string, QueryState>();

export const queryCachePersister: Persister = {
  persistClient(client) {
    // The main window knows as much, and one copy is enough.
    if (isDetachedWindow() || isAgentWindowPath(location.pathname) || isOutgrown) return;
    flushBeforeLeaving();
    pending = { client, key: pageOwner() };
    if (timer !== undefined) return;
    timer = setTimeout(() => whenIdle(flush), WRITE_EVERY_MS);
    void connect();
  },

  async restoreClient() {
    const key = claimPage();
    const text: unknown = await withDatabase((database) => database.get(STORE, key));
    if (typeof text !== "string") return undefined;
    const client = parseClient(text);
    restored = new Map(client?.clientState.queries.map(({ queryHash, state }) => [queryHash, state]));
    if (!client) await withDatabase((database) => database.delete(STORE, key));
    return client ?? undefined;
  },

  async removeClient() {
    cancelQueryPersistence();
    restored.clear();
    await withDatabase((database) => database.delete(STORE, sessionIdentityKey()));
  },
};

// What the page has dropped must not come back from the copy.
queryClient.getQueryCache().subscribe(({ type, query }) => {
  if (type === "removed") restored.delete(query.queryHash);
});

export function shouldPersistQuery(query: Query): boolean {
  const { status, error, data } = query.state;
  if (status === "error" && (isAccessLostError(error) || data === undefined)) return false;
  if (status === "pending") return false;
  const { isKept, keptConversations, isFile } = queryKindOf(query.queryKey);
  return isKept || keptConversations > 0 || (isFile && isSignedAddress(data));
}

/** Data of the copy that this page started from, for queries that begin with it. */
export function getPersistedQueryData(queryKey: QueryKey): unknown {
  return restored.get(hashKey(queryKey))?.data;
}

export function getPersistedQueryUpdatedAt(queryKey: QueryKey): number | undefined {
  return restored.get(hashKey(queryKey))?.dataUpdatedAt;
}

export function cancelQueryPersistence(): void {
  pending = null;
  written = null;
  isOutgrown = false;
  epoch += 1;
  clearTimeout(timer);
  timer = undefined;
}

/** Removes the copies of all sessions of this browser. Goes with emptying the cache itself. */
export async function purgePersistedQueries(): Promise<void> {
  cancelQueryPersistence();
  restored.clear();
  claimPage();
  await withDatabase((database) =>
    database.delete(STORE, IDBKeyRange.bound(KEY_PREFIX, `${KEY_PREFIX}\uffff`)),
  );
}

let isStorageRequested = false;

export function requestPersistentStorage(): void {
  if (isStorageRequested || !navigator.storage?.persist) return;
  isStorageRequested = true;
  navigator.storage.persist().catch(() => {});
}

function flushBeforeLeaving(): void {
  if (isListening) return;
  isListening = true;
  document.addEventListener("visibilitychange", () => {
    if (document.visibilityState === "hidden") void flush();
  });
  window.addEventListener("pagehide", () => void flush());
}

async function connect(): Promise<void> {
  // Without it the write opens its own.
  const opened = await openDatabase(DATABASE, { store: STORE }).catch(() => null);
  connection?.close();
  connection = opened;
}

async function flush(): Promise<void> {
  clearTimeout(timer);
  timer = undefined;
  const next = pending;
  pending = null;
  try {
    if (next) await write(next);
  } catch (error) {
    // The next start loads from the service instead.
    console.warn("Не удалось сохранить кэш запросов", error);
  }
}

/** With an open database everything is handed over before the first wait: a page that is left doesn't come back from it. */
async function write({ client, key }: { client: PersistedClient; key: string }): Promise<void> {
  if (key !== sessionIdentityKey()) return;
  const signature = signatureOf(client);
  const isSame = written?.signature === signature && written.key === key;
  if (isSame && written && Date.now() - written.at < REWRITE_SAME_AFTER_MS) return;
  const begunIn = epoch;
  const text = stringifyClient(shapePersistedClient(client));
  isOutgrown = text.length > MAX_CHARACTERS;
  const put = async (database: IDBPDatabase) => {
    if (epoch !== begunIn || key !== sessionIdentityKey()) return;
    const transaction = database.transaction(STORE, "readwrite");
    // The old one would be shown at every start, older each time.
    const stored = isOutgrown ? transaction.store.delete(key) : transaction.store.put(text, key);
    transaction.commit();
    await Promise.all([stored, transaction.done]);
    if (epoch === begunIn) written = { signature, key, at: Date.now() };
  };
  await (connection ? put(connection) : withDatabase(put));
}

function signatureOf({ buster, clientState }: PersistedClient): string {
  const queries = clientState.queries.map(
    ({ queryHash, state }) => `${queryHash}:${state.dataUpdatedAt}:${state.dataUpdateCount}:${state.status};`,
  );
  const mutations = clientState.mutations.map(({ state }) => `${state.submittedAt}:${state.status};`);
  return `${buster}|${queries.join("")}|${mutations.join("")}`;
}

function parseClient(text: string): PersistedClient | null {
  try {
    const client = JSON.parse(text) as PersistedClient;
    // Written without a message, a chat may still have some: only its newest ones are written.
    const queries = client.clientState.queries.filter(
      ({ queryKey, state: { data } }) =>
        !messageKindOf(queryKey) || (isPaged(data) && data.pages.flat().length > 0),
    );
    return { ...client, clientState: { ...client.clientState, queries: queries.map(askAgain) } };
  } catch {
    return null;
  }
}

/** What happened between the last write and the end of the page is missing in the copy, however young it looks. */
function askAgain<Q extends { queryKey: QueryKey; state: object }>(query: Q): Q {
  if (queryKindOf(query.queryKey).isFile) return query;
  return { ...query, state: { ...query.state, isInvalidated: true } };
}

function isSignedAddress(data: unknown): boolean {
  const record = asRecord(data);
  return asText(record?.url) !== null && asNumber(record?.expiresAt) !== null;
}
