/*
 * Reads and changes the filters that a stream keeps on the service under a name. The query and the
 * mutations all go through request, which builds the path from the stream's id, and the answers
 * are parsed into SavedFilter before anybody sees them. Conditions stay in the service's own words
 * here; wireConditions.ts turns them into ones that can be edited. The mutations never touch the
 * cached list themselves: they invalidate its key, and the query loads it anew.
 */
import { useMutation, useQuery, useQueryClient } from "@tanstack/react-query";
import { type StreamKey, streamCache } from "@/entities/streams/cache";
import type { FilterCondition } from "@/entities/streams/filtersSignature";
import { recordIn } from "@/shared/lib/http/answer";
import { readListPage } from "@/shared/lib/http/readListPage";
import { OWN_ERROR_MUTATION } from "@/shared/lib/query/ownErrorMutation";
import { requestTeamPath, type TeamCall } from "@/shared/lib/session/requestTeam";
import { asFilledText, asRecord, parseList } from "@/shared/lib/wire/fields";
import { id, kind, listOf, oneOf, type Parsed, record, text, time } from "@/shared/lib/wire/record";
import { normalizeWireId } from "@/shared/lib/wire/wireId";
import { isSavedFiltersRouteMissing } from "./texts";

/**
 * These differ from the operations of an edited condition: "not one of" here is "in" with exclude
 * set there.
 */
const wireOperation = oneOf(
  "eq",
  "not eq",
  "one of",
  "not one of",
  "gt",
  "lt",
  "gte",
  "lte",
  "between",
)("operation");
/**
 * Numbers are let through beside strings because deadlines are sent as milliseconds.
 */
const wireValues = listOf((value) => (typeof value === "string" || typeof value === "number" ? value : null))(
  "values",
);

const comparison = { operation: wireOperation, values: wireValues };
const parseFieldCondition = record({ ...comparison, field: kind(asFilledText)("field") });
const parseCustomCondition = record({ ...comparison, field_custom_id: id("field_custom_id") });

/** Conditions that a stream keeps under a name, for everybody in it. */
export type SavedFilter = Parsed<typeof parseSavedFilter>;
/**
 * A condition is read as one on a plain field first and, if that fails, as one on a custom field,
 * so the two kinds can be mixed in one filter.
 */
const parseSavedFilter = record({
  id: id("id"),
  name: text("name"),
  filter: listOf((sent): FilterCondition | null => parseFieldCondition(sent) ?? parseCustomCondition(sent))(
    "filter",
  ).or([]),
  createdAt: time("created_date").or(0),
});

/**
 * Throws before anything is sent when the stream's id can't be normalised. The path is appended as
 * it is, so ids in it must be encoded already, as filterPath does.
 */
function request({ teamId, streamId }: StreamKey, path: string, call?: TeamCall): Promise<unknown> {
  const stream = normalizeWireId(streamId);
  if (!stream) throw new Error(`Некорректный streamId: ${streamId}`);
  return requestTeamPath(teamId, `/streams/${encodeURIComponent(stream)}/saved_filters${path}`, call);
}

const filterPath = (filterId: string) => `/${encodeURIComponent(filterId)}`;

const readSavedFilter = (answer: unknown): SavedFilter =>
  recordIn(asRecord(answer)?.data, parseSavedFilter, "/saved_filters");

export function useSavedFiltersQuery(
  teamId: string,
  streamId: string,
  { enabled = true }: { enabled?: boolean } = {},
) {
  const stream = { teamId, streamId };
  return useQuery({
    queryKey: streamCache.keys.savedFilters(stream),
    // One page of at most 100 filters is asked for, and no further page is fetched. The signal
    // lets the query cancel a request that nobody waits for.
    queryFn: async ({ signal }) =>
      parseList(readListPage(await request(stream, "?limit=100", { signal })).items, parseSavedFilter),
    enabled: enabled && Boolean(teamId && streamId),
    staleTime: 0,
    refetchOnMount: "always",
    refetchOnWindowFocus: false,
    // failureCount is 0 at the first failure, so there is one retry at most. A service without
    // this route would answer the same again, so it isn't asked twice.
    retry: (failureCount, error) => failureCount < 1 && !isSavedFiltersRouteMissing(error),
  });
}

/** Whoever calls them tells of a failure. */
export function useSavedFilterMutations(teamId: string, streamId: string) {
  const client = useQueryClient();
  const stream = { teamId, streamId };
  const reload = () => client.invalidateQueries({ queryKey: streamCache.keys.savedFilters(stream) });
  // The promise of reload is returned to the mutation, which therefore stays pending until the
  // list on the screen has been loaded again.
  const options = { ...OWN_ERROR_MUTATION, onSuccess: reload };
  return {
    create: useMutation({
      ...options,
      mutationFn: async (body: { name: string; filter: readonly FilterCondition[] }) =>
        readSavedFilter(await request(stream, "", { method: "POST", body })),
    }),
    rename: useMutation({
      ...options,
      mutationFn: async ({ id: filterId, name }: { id: string; name: string }) =>
        readSavedFilter(await request(stream, filterPath(filterId), { method: "PATCH", body: { name } })),
    }),
    remove: useMutation({
      ...OWN_ERROR_MUTATION,
      // Also when it fails: somebody else has deleted it already.
      onSettled: reload,
      mutationFn: (filterId: string) => request(stream, filterPath(filterId), { method: "DELETE" }),
    }),
  };
}
