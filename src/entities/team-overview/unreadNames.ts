import type { QueryClient } from "@tanstack/react-query";
import { conversationKey } from "@/entities/conversations/key";
import { listIdsWithNews, readConversation, streamRowId } from "@/entities/conversations/rows";
import { readQueryData } from "@/shared/lib/query/cacheAccess";
import { fetchThreadNames } from "./api";
import { teamOverviewCache } from "./cache";
import { streamIdsByThread } from "./findThread";
import type { OverviewStream, TeamOverviewSnapshot } from "./records";
import { findRow } from "./rows";

interface Team {
  teamId: string;
}

/** For what else becomes unread in the same moment. */
const PAUSE_MS = 200;
/** More of them, as after a night, are named by the overview in one answer. */
const MAX_ASKED = 10;

/** The workspaces whose names are being loaded. */
const loading = new WeakMap<QueryClient, Set<string>>();

/** The overview names the chats of streams that were unread when it was asked for. The others get their names here. */
export function loadUnreadNames(client: QueryClient, team: Team): void {
  const teams = loading.get(client) ?? new Set();
  loading.set(client, teams);
  if (teams.has(team.teamId)) return;
  teams.add(team.teamId);
  nameUnread(client, team)
    .catch(() => false)
    .then((areNamed) => {
      teams.delete(team.teamId);
      if (!areNamed) teamOverviewCache.refetchSoon(client, team);
    });
}

/** False when only the overview can name them all. */
async function nameUnread(client: QueryClient, team: Team): Promise<boolean> {
  const queryKey = teamOverviewCache.keys.snapshot(team);
  while (true) {
    await new Promise((resolve) => setTimeout(resolve, PAUSE_MS));
    // That answer names them too.
    if (client.isFetching({ queryKey }) > 0) continue;
    const overview = readQueryData<TeamOverviewSnapshot>(client, queryKey);
    const nameless = overview ? listNameless(team, overview) : [];
    if (!overview || nameless.length === 0) return true;
    if (nameless.length > MAX_ASKED) return false;

    const ids = nameless.map(({ id }) => id);
    const streams = overview.streams.filter(
      (stream) =>
        nameless.some(({ countedIn }) => countedIn === stream.id) || countsMoreThanNamed(team, stream),
    );
    const answers = await Promise.all(streams.map(({ id }) => fetchThreadNames(team.teamId, id, ids)));
    // What is changed before an overview comes costs one more.
    if (client.isFetching({ queryKey }) > 0) continue;
    for (const [at, { id }] of streams.entries()) addNames(client, team, id, answers[at] ?? []);
    const named = new Set(answers.flat().map(({ id }) => id));
    if (!ids.every((id) => named.has(id))) return false;
  }
}

function listNameless({ teamId }: Team, overview: TeamOverviewSnapshot) {
  const named = streamIdsByThread(overview);
  return listIdsWithNews(teamId).flatMap((id) => {
    const { countedIn } = readConversation(conversationKey(teamId, id));
    const isNameless = !named.has(id) && findRow(overview.streams, countedIn)?.unreadThreads !== undefined;
    return isNameless ? { id, countedIn } : [];
  });
}

/** A chat may lie in several streams, and its count names only one of them. */
function countsMoreThanNamed({ teamId }: Team, { id, unreadThreads }: OverviewStream): boolean {
  const unreadIn = (row: string) => readConversation(conversationKey(teamId, row)).unread;
  const named = unreadThreads?.reduce((sum, thread) => sum + unreadIn(thread.id), 0);
  return named !== undefined && unreadIn(streamRowId(id)) > named;
}

function addNames(
  client: QueryClient,
  team: Team,
  streamId: string,
  threads: readonly { id: string; name: string }[],
): void {
  const overview = readQueryData<TeamOverviewSnapshot>(client, teamOverviewCache.keys.snapshot(team));
  const stream = findRow(overview?.streams, streamId);
  if (!stream) return;
  const { unreadThreads = [], answered } = stream;
  const added = threads
    .filter(({ id }) => !findRow(unreadThreads, id))
    .map((thread) => {
      const { unread, mentions, reactions } = readConversation(conversationKey(team.teamId, thread.id));
      // Some services don't count these.
      const counts = {
        ...(answered.mentions !== undefined && { mentions }),
        ...(answered.reactions !== undefined && { reactions }),
      };
      return { ...thread, answered: { unread, ...counts } };
    });
  if (added.length === 0) return;
  const fields = { unreadThreads: [...unreadThreads, ...added] };
  teamOverviewCache.applyStreamPatch(client, team, streamId, fields, { preserveUpdatedAt: true });
}
