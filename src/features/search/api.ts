import { offers } from "@/shared/config/contours";
import { ApiError } from "@/shared/lib/http/ApiError";
import { recordIn } from "@/shared/lib/http/answer";
import { requestTeamPath } from "@/shared/lib/session/requestTeam";
import { parseSearchResults, SEARCH_TYPES, type SearchResults, type SearchType } from "./records";

interface SearchRequest {
  query: string;
  types?: readonly SearchType[];
  limit?: number;
  /** Looks in one conversation only. */
  threadId?: string;
  /** How many of a type are there already. */
  offsets?: Partial<Record<SearchType, number>>;
}

export const SEARCH_PAGE_SIZE = 10;

const BASIC_TYPES: readonly SearchType[] = ["threads", "comments"];
const CHAT_TYPES: readonly SearchType[] = [...BASIC_TYPES, "chats", "chat_messages"];
const ALL_TYPES: readonly SearchType[] = [...CHAT_TYPES, "users", "attachments", "streams", "installations"];

export async function searchTeam(
  teamId: string,
  { query, types = [], limit, threadId, offsets = {} }: SearchRequest,
  signal?: AbortSignal,
): Promise<SearchResults> {
  const params = new URLSearchParams({ q: query.trim() });
  if (types.length) params.set("types", types.join(","));
  if (limit) params.set("limit", String(limit));
  if (threadId) params.set("thread_id", threadId);
  for (const type of SEARCH_TYPES) {
    const offset = offsets[type] ?? 0;
    if (offset > 0) params.set(`${type}_offset`, String(offset));
  }
  const path = `/search?${params}`;
  const answer = await requestTeamPath(teamId, path, { signal });
  return recordIn(answer, (found) => parseSearchResults(found), path);
}

/** The whole workspace; without people, files, streams and apps when the service can't look for them now. */
export async function searchWholeTeam(
  teamId: string,
  query: string,
  signal?: AbortSignal,
): Promise<SearchResults> {
  const search = (types: readonly SearchType[]) =>
    searchTeam(teamId, { query, types, limit: SEARCH_PAGE_SIZE }, signal);
  if (!offers("wideSearch")) return search(BASIC_TYPES);
  try {
    return await search(ALL_TYPES);
  } catch (error) {
    if (!(error instanceof ApiError) || error.errorCode !== "SEARCH_FAILED") throw error;
    return search(CHAT_TYPES);
  }
}
