import { getTeamApiBase } from "@/shared/config/apiBase";
import { threadResourcePath } from "@/shared/lib/addresses/threadPaths";
import { pathSegment } from "@/shared/lib/http/pathSegment";
import { readListPage } from "@/shared/lib/http/readListPage";
import { requestTeam, requestTeamPath } from "@/shared/lib/session/requestTeam";
import { asRecord, parseList } from "@/shared/lib/wire/fields";
import {
  type NamedPlace,
  type RelationNeighbour,
  type RelationSideTarget,
  readNamedPlace,
  readRelationNeighbour,
  toRelationSideRequest,
} from "./records";

interface RequestOptions {
  signal?: AbortSignal;
}

interface ThreadOptions extends RequestOptions {
  streamId?: string | null;
}

const PAGE_SIZE = 500;
const MAX_PAGES = 10;

export async function getThreadRelationNeighbours(
  teamId: string,
  threadId: string,
  { streamId, signal }: ThreadOptions = {},
): Promise<RelationNeighbour[]> {
  const path = `${threadResourcePath(teamId, threadId, { streamId })}/relations`;
  return fetchNeighbours(teamId, path, signal);
}

export async function getBridgeDialogRelationNeighbours(
  teamId: string,
  bridgeId: string,
  externalThreadId: string,
  { signal }: RequestOptions = {},
): Promise<RelationNeighbour[]> {
  const [bridge, thread] = [bridgeId, externalThreadId].map(pathSegment);
  const path = `${getTeamApiBase(teamId)}/bridges/${bridge}/threads/${thread}/relations`;
  return fetchNeighbours(teamId, path, signal);
}

/** The channels of a workspace. Not every kind of service has them. */
export async function getRelatableChannels(
  teamId: string,
  { signal }: RequestOptions = {},
): Promise<NamedPlace[]> {
  const answer = await requestTeamPath(teamId, "/channels", { signal });
  return parseList(readListPage(answer, ["channels"]).items, readNamedPlace);
}

/** The newest chats of a channel. */
export async function getRelatableChats(
  teamId: string,
  channelId: string,
  { signal }: RequestOptions = {},
): Promise<NamedPlace[]> {
  const path = `/channels/${pathSegment(channelId)}/chats?limit=50`;
  const answer = await requestTeamPath(teamId, path, { signal });
  return parseList(readListPage(answer, ["threads"]).items, readNamedPlace);
}

/** Gives the whole relation, for `neighbourFromRelation`. */
export async function createRelation(
  teamId: string,
  sides: [RelationSideTarget, RelationSideTarget],
  { signal }: RequestOptions = {},
): Promise<unknown> {
  const body = { sides: sides.map(toRelationSideRequest) };
  const answer = await requestTeamPath(teamId, "/relations", { method: "POST", body, signal });
  return asRecord(answer)?.data ?? answer;
}

export async function deleteRelation(
  teamId: string,
  relationId: string,
  { signal }: RequestOptions = {},
): Promise<void> {
  await requestTeamPath(teamId, `/relations/${pathSegment(relationId)}`, { method: "DELETE", signal });
}

async function fetchNeighbours(
  teamId: string,
  path: string,
  signal?: AbortSignal,
): Promise<RelationNeighbour[]> {
  const rows: unknown[] = [];
  let cursor: string | null = null;
  for (let page = 0; page < MAX_PAGES; page++) {
    const search = new URLSearchParams({ limit: String(PAGE_SIZE), ...(cursor && { cursor }) });
    const { items, nextCursor } = readListPage(await requestTeam(teamId, `${path}?${search}`, { signal }), [
      "threads",
    ]);
    rows.push(...items);
    cursor = nextCursor;
    if (!cursor) break;
  }
  return parseList(rows, readRelationNeighbour);
}
