import { hashKey, type QueryClient } from "@tanstack/react-query";
import { noteMessageBack, noteMessageGone } from "@/entities/messages/goneMessages";
import type { ThreadMessage } from "@/entities/messages/records";
import { OUTSIDE_PREFIX } from "@/shared/lib/addresses/bridgeDialogs";
import type { ThreadScope } from "@/shared/lib/addresses/threadPaths";
import { patchQueryData, readQueryData } from "@/shared/lib/query/cacheAccess";
import { MESSAGE_KINDS, type MessageKind } from "@/shared/lib/query/messageKinds";
import { refetchSoon } from "@/shared/lib/query/refetchSoon";
import { shareMessageRows, upsertMessageIntoInfiniteData } from "./pageMerge";
import {
  editRows,
  markRowRead,
  markRowsRead,
  type ReactionOp,
  type ReadMark,
  reactToRows,
  removeRows,
} from "./pagePatches";
import type { ThreadMessagePages } from "./pages";

type MessageScope = Pick<ThreadScope, "teamId" | "threadId">;
type MessagesKey = readonly [kind: string, ...string[]];

/**
 * The patches that every conversation's cached messages know, whatever their key. A patch writes nothing
 * when nothing is cached, or when it changes nothing.
 */
function createMessagesCache<Scope>(kinds: readonly string[], listKey: (scope: Scope) => MessagesKey) {
  const prepared = new WeakSet<QueryClient>();

  function read(client: QueryClient, scope: Scope): ThreadMessagePages | undefined {
    if (!prepared.has(client)) {
      prepared.add(client);
      for (const kind of kinds) shareRows(client, kind);
    }
    return readQueryData<ThreadMessagePages>(client, listKey(scope));
  }

  function patch(
    client: QueryClient,
    scope: Scope,
    change: (data: ThreadMessagePages) => ThreadMessagePages,
  ): void {
    const data = read(client, scope);
    if (!data) return;
    const changed = change(data);
    if (changed !== data) patchQueryData(client, listKey(scope), () => changed);
  }

  return {
    keys: { list: listKey },
    getThreadMessagesData: read,
    directApplyServerMessage(client: QueryClient, scope: Scope, message: ThreadMessage): void {
      patch(client, scope, (data) => upsertMessageIntoInfiniteData(data, message));
      // Who hears of it looks at what is cached.
      noteMessageBack(message.id);
    },
    /** For a thread that no screen shows. */
    applyEdit(client: QueryClient, scope: Scope, messageId: string, fields: Partial<ThreadMessage>): void {
      patch(client, scope, (data) => editRows(data, messageId, fields));
    },
    removeMessage(client: QueryClient, scope: Scope, messageId: string): void {
      patch(client, scope, (data) => removeRows(data, messageId));
      noteMessageGone(messageId);
    },
    applyReactionOps(client: QueryClient, scope: Scope, ops: readonly ReactionOp[]): void {
      patch(client, scope, (data) => reactToRows(data, ops));
    },
    applyMessageRead(client: QueryClient, scope: Scope, mark: ReadMark): void {
      patch(client, scope, (data) => markRowRead(data, mark));
    },
    applyMessageReads(client: QueryClient, scope: Scope, marks: readonly ReadMark[]): void {
      patch(client, scope, (data) => markRowsRead(data, marks));
    },
  };
}

/** For queries to come, and for those that were restored before the first look at the cache. */
function shareRows(client: QueryClient, kind: string): void {
  client.setQueryDefaults([kind], { structuralSharing: shareMessageRows });
  for (const query of client.getQueryCache().findAll({ queryKey: [kind] })) {
    query.setOptions({ ...query.options, structuralSharing: shareMessageRows });
  }
}

const base = createMessagesCache(MESSAGE_KINDS, ({ teamId, threadId }: MessageScope) => [
  kindOf(teamId, threadId),
  teamId,
  threadId,
]);

function kindOf(teamId: string, threadId: string): MessageKind {
  // Personal chats stand in no workspace.
  if (!teamId) return "global-dm-messages";
  return threadId.startsWith(OUTSIDE_PREFIX) ? "bridge-messages" : "thread-messages";
}

/** The messages of threads, chats and bridge dialogs of a workspace, and of personal chats. */
export const threadMessagesCache = {
  ...base,

  /** By id and by server id. */
  readThreadMessageIds(client: QueryClient, scope: MessageScope): Set<string> {
    const ids = new Set<string>();
    for (const { id, serverId } of base.getThreadMessagesData(client, scope)?.pages.flat() ?? []) {
      ids.add(id);
      if (serverId) ids.add(serverId);
    }
    return ids;
  },

  invalidateThread(client: QueryClient, scope: MessageScope): void {
    refetchSoon(client, base.keys.list(scope));
  },
  invalidateTeam(client: QueryClient, teamId: MessageScope["teamId"]): void {
    refetchSoon(client, ["thread-messages", teamId]);
  },
  /** After a change by the viewer, who waits for its outcome. A page that is on its way still arrives. */
  reloadThread: (client: QueryClient, scope: MessageScope): Promise<void> =>
    client.invalidateQueries({ queryKey: base.keys.list(scope) }, { cancelRefetch: false }),
  /** For a thread of which the viewer may now see another part. A screen that shows it loads it anew. */
  forgetThread(client: QueryClient, scope: MessageScope): void {
    client.removeQueries({ queryKey: base.keys.list(scope), exact: true });
  },
  /** The next screen loads the thread afresh; one that is open keeps what it shows. */
  refetchThread(client: QueryClient, scope: MessageScope): void {
    const queries = client.getQueryCache();
    const query = queries.get(hashKey(base.keys.list(scope)));
    if (query?.getObserversCount() === 0) queries.remove(query);
  },
};
