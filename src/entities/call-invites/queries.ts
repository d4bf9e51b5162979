/*
 * Loads the share links of a conversation and changes them through one shared mutation. Each
 * action passes in a function that does its requests and returns how to alter the list; the result
 * is applied to the cached list without loading it again. Errors of loading and of changing are
 * merged into a single errorKind, in which a failed change comes first.
 */
import { useMutation, useQuery, useQueryClient } from "@tanstack/react-query";
import { ApiError } from "@/shared/lib/http/ApiError";
import { OWN_ERROR_MUTATION } from "@/shared/lib/query/ownErrorMutation";
import { isAccessDeniedError } from "@/shared/lib/session/errors";
import { retryOnceUnlessFatal } from "@/shared/lib/session/queryPolicies";
import { type CallPlace, createCallShareKey, listCallShareKeys, revokeCallShareKey } from "./api";
import type { CallShareKey } from "./records";

const KIND = "call-invite-keys";
const UNUSED_MS = 60_000;

type Update = (keys: readonly CallShareKey[]) => CallShareKey[];

/** The links into a conversation's calls, and whether the viewer may give them out. */
export function useCallShareKeys({ enabled, ...place }: CallPlace & { enabled: boolean }) {
  const client = useQueryClient();
  // A missing stream becomes "", so a plain thread has a key distinct from any of its streams.
  const queryKey = [KIND, place.teamId, place.threadId, place.streamId ?? ""];
  const { data, error, isLoading, refetch } = useQuery({
    queryKey,
    queryFn: ({ signal }) => listCallShareKeys(place, signal),
    enabled: enabled && Boolean(place.teamId && place.threadId),
    gcTime: UNUSED_MS,
    retry: retryOnceUnlessFatal,
  });
  const change = useMutation({
    ...OWN_ERROR_MUTATION,
    async mutationFn(ask: () => Promise<Update>) {
      // A list that was asked for earlier would undo the change.
      await client.cancelQueries({ queryKey });
      // The returned update runs on the list as it is cached when the requests are done, not on
      // the one seen at the click.
      return ask();
    },
    onSuccess: (update) => {
      client.setQueryData<CallShareKey[]>(queryKey, (keys = []) => update(keys));
    },
    // A change of several steps may have failed halfway, so the cached list can no longer be
    // relied on.
    onError: () => client.invalidateQueries({ queryKey }),
  });

  // Copied because sort works in place and would reorder the cached array. The link that expires
  // last comes first and becomes shareKey.
  const keys = [...(data ?? [])].sort((a, b) => b.expiredAtMs - a.expiredAtMs);
  const isForbidden = isAccessDeniedError(error);
  const isUnsupported = error instanceof ApiError && error.status === 404;
  // A refusal and a 404 are definite answers; after other errors it stays open whether there are
  // links.
  const isStateUnknown = error !== null && !isForbidden && !isUnsupported;
  const failure = isAccessDeniedError(change.error) ? ("forbidden" as const) : ("failed" as const);
  return {
    keys,
    shareKey: keys[0] ?? null,
    isLoading,
    isUnsupported,
    isForbidden,
    isStateUnknown,
    isMutating: change.isPending,
    errorKind: change.error ? failure : isStateUnknown ? ("unknown-state" as const) : null,
    enable: () =>
      change.mutate(async () => {
        const key = await createCallShareKey(place);
        return (keys) => [key, ...keys];
      }),
    disable: () =>
      change.mutate(async () => {
        // One after another, stopping at the first failure. The list is emptied only when all
        // revocations went through.
        for (const { key } of keys) await revokeCallShareKey(place, key);
        return () => [];
      }),
    revoke: (key: string) =>
      change.mutate(async () => {
        await revokeCallShareKey(place, key);
        return (keys) => keys.filter((other) => other.key !== key);
      }),
    retry() {
      // A failed change hides a loading error in errorKind, so it must be forgotten before the
      // list is asked for again.
      change.reset();
      void refetch();
    },
  };
}
