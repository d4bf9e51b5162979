import { getTeamApiBase } from "@/shared/config/apiBase";
import { threadResourcePath } from "@/shared/lib/addresses/threadPaths";
import { readListPage } from "@/shared/lib/http/readListPage";
import { requestTeam } from "@/shared/lib/session/requestTeam";
import { asRecord, parseList } from "@/shared/lib/wire/fields";
import {
  type RelationNeighbour,
  type RelationSideTarget,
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
  return parseList(
    await fetchRows(teamId, path, { limit: String(PAGE_SIZE) }, signal),
    readRelationNeighbour,
  );
}

export async function getBridgeDialogRelationNeighbours(
  teamId: string,
  bridgeId: string,
  externalThreadId: string,
  { signal }: RequestOptions = {},
): Promise<RelationNeighbour[]> {
  const [bridge, thread] = [bridgeId, externalThreadId].map(relationPathSegment);
  const path = `${getTeamApiBase(teamId)}/bridges/${bridge}/threads/${thread}/relations`;
  return parseList(
    await fetchRows(teamId, path, { limit: String(PAGE_SIZE) }, signal),
    readRelationNeighbour,
  );
}

/** The rows of the older model, as the service sent them. */
export function getThreadRelationsGraph(
  teamId: string,
  threadId: string,
  { streamId, signal }: ThreadOptions = {},
): Promise<unknown[]> {
  return fetchRows(teamId, `${threadResourcePath(teamId, threadId, { streamId })}/relations`, {}, signal);
}

/** Gives the whole relation, for `neighbourFromRelation`. */
export async function createRelation(
  teamId: string,
  sides: [RelationSideTarget, RelationSideTarget],
  { signal }: RequestOptions = {},
): Promise<unknown> {
  const body = { sides: sides.map(toRelationSideRequest) };
  const url = `${getTeamApiBase(teamId)}/relations`;
  const answer = await requestTeam(teamId, url, { method: "POST", body, signal });
  return asRecord(answer)?.data ?? answer;
}

export async function deleteRelation(
  teamId: string,
  relationId: string,
  { signal }: RequestOptions = {},
): Promise<void> {
  const url = `${getTeamApiBase(teamId)}/relations/${relationPathSegment(relationId)}`;
  await requestTeam(teamId, url, { method: "DELETE", signal });
}

async function fetchRows(
  teamId: string,
  path: string,
  query: Record<string, string>,
  signal?: AbortSignal,
): Promise<unknown[]> {
  const rows: unknown[] = [];
  let cursor: string | null = null;
  for (let page = 0; page < MAX_PAGES; page++) {
    const search = new URLSearchParams(cursor ? { ...query, cursor } : query).toString();
    const answer = await requestTeam(teamId, search ? `${path}?${search}` : path, { signal });
    const { items, nextCursor } = readListPage(answer, ["threads"]);
    rows.push(...items);
    cursor = nextCursor;
    if (!cursor) break;
  }
  return rows;
}

/** A browser would take a segment of dots for a way up, to another address. */
function relationPathSegment(id: string): string {
  const segment = encodeURIComponent(id);
  if (segment === "." || segment === "..") throw new Error("Недопустимый id в адресе связей");
  return segment;
}
