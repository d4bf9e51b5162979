import { hashKey, type QueryClient } from "@tanstack/react-query";
import { noteMessageBack, noteMessageGone } from "@/entities/messages/goneMessages";
import type { ThreadMessage } from "@/entities/messages/records";
import { OUTSIDE_PREFIX } from "@/shared/lib/addresses/bridgeDialogs";
import type { ThreadScope } from "@/shared/lib/addresses/threadPaths";
import { patchQueryData, readQueryData } from "@/shared/lib/query/cacheAccess";
import { MESSAGE_KINDS, type MessageKind } from "@/shared/lib/query/queryKinds";
import { refetchSoon } from "@/shared/lib/query/refetchSoon";
import { shareMessageRows, upsertMessageIntoInfiniteData } from "./pageMerge";
import {
  editRows,
  markRowsRead,
  type ReactionOp,
  type ReadMark,
  reactToRows,
  removeRows,
} from "./pagePatches";
import type { ThreadMessagePages } from "./pages";

type MessageScope = Pick<ThreadScope, "teamId" | "threadId">;

const listKey = ({ teamId, threadId }: MessageScope) => [kindOf(teamId, threadId), teamId, threadId] as const;

function kindOf(teamId: string, threadId: string): MessageKind {
  // Personal chats stand in no workspace.
  if (!teamId) return "global-dm-messages";
  return threadId.startsWith(OUTSIDE_PREFIX) ? "bridge-messages" : "thread-messages";
}

const prepared = new WeakSet<QueryClient>();

function read(client: QueryClient, scope: MessageScope): ThreadMessagePages | undefined {
  if (!prepared.has(client)) {
    prepared.add(client);
    for (const kind of MESSAGE_KINDS) shareRows(client, kind);
  }
  return readQueryData<ThreadMessagePages>(client, listKey(scope));
}

/** For queries to come, and for those that were restored before the first look at the cache. */
function shareRows(client: QueryClient, kind: MessageKind): void {
  client.setQueryDefaults([kind], { structuralSharing: shareMessageRows });
  for (const query of client.getQueryCache().findAll({ queryKey: [kind] })) {
    query.setOptions({ ...query.options, structuralSharing: shareMessageRows });
  }
}

/** Writes nothing when nothing is cached, or when nothing changes. One message doesn't make the others fresh. */
function patch(
  client: QueryClient,
  scope: MessageScope,
  change: (data: ThreadMessagePages) => ThreadMessagePages,
): void {
  const data = read(client, scope);
  if (!data) return;
  const changed = change(data);
  if (changed === data) return;
  const updatedAt = client.getQueryState(listKey(scope))?.dataUpdatedAt;
  patchQueryData(client, listKey(scope), () => changed, { updatedAt });
}

/** The messages of threads, chats and bridge dialogs of a workspace, and of personal chats. */
export const threadMessagesCache = {
  keys: { list: listKey },
  getThreadMessagesData: read,

  directApplyServerMessage(client: QueryClient, scope: MessageScope, message: ThreadMessage): void {
    patch(client, scope, (data) => upsertMessageIntoInfiniteData(data, message));
    // Whoever hears of it looks at what is cached.
    noteMessageBack(message.id);
  },
  /** For a thread that no screen shows. */
  applyEdit(
    client: QueryClient,
    scope: MessageScope,
    messageId: string,
    fields: Partial<ThreadMessage>,
  ): void {
    patch(client, scope, (data) => editRows(data, messageId, fields));
  },
  removeMessage(client: QueryClient, scope: MessageScope, messageId: string): void {
    patch(client, scope, (data) => removeRows(data, messageId));
    noteMessageGone(messageId);
  },
  applyReactionOps(client: QueryClient, scope: MessageScope, ops: readonly ReactionOp[]): void {
    patch(client, scope, (data) => reactToRows(data, ops));
  },
  applyMessageReads(client: QueryClient, scope: MessageScope, marks: readonly ReadMark[]): void {
    patch(client, scope, (data) => markRowsRead(data, marks));
  },

  /** By id and by server id. */
  readThreadMessageIds(client: QueryClient, scope: MessageScope): Set<string> {
    const ids = new Set<string>();
    for (const { id, serverId } of read(client, scope)?.pages.flat() ?? []) {
      ids.add(id);
      if (serverId) ids.add(serverId);
    }
    return ids;
  },

  refetchThreadSoon(client: QueryClient, scope: MessageScope): void {
    refetchSoon(client, listKey(scope));
  },
  /** After a change by the viewer, who waits for its outcome. A page that is on its way still arrives. */
  refetchThreadNow: (client: QueryClient, scope: MessageScope): Promise<void> =>
    client.invalidateQueries({ queryKey: listKey(scope) }, { cancelRefetch: false }),
  /** For a thread of which the viewer may now see another part. A screen that shows it loads it anew. */
  removeThread(client: QueryClient, scope: MessageScope): void {
    client.removeQueries({ queryKey: listKey(scope), exact: true });
  },
  /** The next screen loads the thread afresh; one that is open keeps what it shows. */
  removeUnwatchedThread(client: QueryClient, scope: MessageScope): void {
    const queries = client.getQueryCache();
    const query = queries.get(hashKey(listKey(scope)));
    if (query?.getObserversCount() === 0) queries.remove(query);
  },
};
