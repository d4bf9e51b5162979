/*
 * Covers the life of a share link: looking at what it gives, accepting it, listing an
 * installation's links and revoking them. Service errors are sorted into a few kinds, which decide
 * whether a request is repeated. Rights that arrive late get one more try after two seconds, both
 * in the preview and on accepting. After a change the mutations first correct the cache by hand
 * and then have the affected queries fetched again.
 */
import { type UseQueryResult, useQuery } from "@tanstack/react-query";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { activeTeam, type Reactions, useTeamMutation } from "@/entities/teams/useTeamMutation";
import { sleepWithSignal } from "@/shared/lib/async/abort";
import { ApiError } from "@/shared/lib/http/ApiError";
import { extractErrorCode } from "@/shared/lib/http/errors";
import { acceptShareLink, deleteShareLink, fetchShareLinkPreview, listShareLinks } from "./api";
import { installedAppsCache } from "./cache";
import type { AppShareLink, AppShareLinkPreview, Installation } from "./records";

/** Somebody who has just been invited into the chat of a link may be a moment ahead of his own rights. */
const SECOND_TRY_MS = 2000;
/**
 * Counts the repeats, not the first attempt: three attempts in all.
 */
const MAX_RETRIES = 2;

export type ShareLinkFailure = "retryable" | "not_found" | "not_a_member" | "before_history";

/**
 * The service's code decides first; a 404 without a known code still means "not_found". Whatever
 * remains, a lost connection included, counts as "retryable".
 */
export function classifyShareLinkError(error: unknown): ShareLinkFailure {
  switch (extractErrorCode(error)) {
    case "SHARE_KEY_NOT_FOUND":
      return "not_found";
    case "NOT_A_MEMBER_OF_TARGET":
      return "not_a_member";
    case "SHARE_LINK_BEFORE_HISTORY":
      return "before_history";
    default:
      return error instanceof ApiError && error.status === 404 ? "not_found" : "retryable";
  }
}

export const isAlreadyOwnerError = (error: unknown) => extractErrorCode(error) === "ALREADY_OWNER";

const isUseless = ({ hasAccess, canAccept }: AppShareLinkPreview) => !hasAccess && !canAccept;

/** What a link would give the viewer. */
export function useShareLinkPreview(key: string): UseQueryResult<AppShareLinkPreview> {
  const hasTeam = Boolean(useActiveWorkspaceId());
  return useQuery({
    queryKey: installedAppsCache.keys.shareLinkPreview(key),
    async queryFn({ signal }) {
      const preview = await fetchShareLinkPreview(activeTeam(), key, { signal });
      // An answer that neither gives nor offers access may only be early, so it is asked for once
      // more. The second answer stands, even if it says the same.
      if (!isUseless(preview)) return preview;
      await sleepWithSignal(SECOND_TRY_MS, signal);
      return fetchShareLinkPreview(activeTeam(), key, { signal });
    },
    enabled: hasTeam && key !== "",
    // `failures` is 0 after the first error, so errors 1 and 2 lead to a repeat and the third is
    // final. Refusals aren't repeated at all.
    retry: (failures, error) => failures < MAX_RETRIES && classifyShareLinkError(error) === "retryable",
    refetchOnWindowFocus: false,
    // A useless answer is asked for again on each mount, even while fresh, as the viewer may have
    // been let in since. Others are fetched again only once stale.
    refetchOnMount: ({ state }) => (state.data && isUseless(state.data) ? "always" : true),
  });
}

/** By the link's key. */
export const useAcceptShareLink = () =>
  useTeamMutation<string, Installation>({
    async run({ teamId }, key) {
      try {
        return await acceptShareLink(teamId, key);
      } catch (error) {
        // Only this failure can pass with time. The second attempt stands outside the `try`, so
        // its error reaches the caller as it is.
        if (classifyShareLinkError(error) !== "before_history") throw error;
        await sleepWithSignal(SECOND_TRY_MS);
        return acceptShareLink(teamId, key);
      }
    },
    apply({ client, teamId }, installation, key) {
      // The app goes into the cache straight from the answer, so it needn't wait for the list,
      // which is then fetched without holding up the mutation. The preview is invalidated because
      // it still tells of the time before accepting.
      installedAppsCache.upsertInstallation(client, installation);
      void installedAppsCache.refetchInstalledNow(client);
      installedAppsCache.refetchOverviewSoon(client, teamId);
      void client.invalidateQueries({ queryKey: installedAppsCache.keys.shareLinkPreview(key) });
    },
  });

/** By which chats an installation was shared. */
export function useShareLinksQuery(installationId: string): UseQueryResult<AppShareLink[]> {
  const hasTeam = Boolean(useActiveWorkspaceId());
  return useQuery({
    queryKey: installedAppsCache.keys.shareLinks(installationId),
    queryFn: ({ signal }) => listShareLinks(activeTeam(), installationId, { signal }),
    enabled: hasTeam,
  });
}

/** For whoever does more with them than to show them. */
export const linksToApp = (teamId: string, installationId: string) => ({
  queryKey: installedAppsCache.keys.shareLinks(installationId),
  // Bound to the team that was passed in, so a change of workspace between listing and revoking
  // doesn't redirect the calls.
  list: () => listShareLinks(teamId, installationId),
  revoke: ({ id }: AppShareLink) => deleteShareLink(teamId, installationId, id),
});

/** By the link's id. Whoever has taken the app through it may keep it. */
export const useRevokeShareLink = (installationId: string, reactions: Reactions<string> = {}) =>
  useTeamMutation<string, void>({
    ...reactions,
    // A link that is already gone counts as revoked, so `apply` still runs and clears it from the
    // cache. As `run` and `apply` come after the spread, `reactions` can't replace them.
    async run({ teamId }, linkId) {
      try {
        await deleteShareLink(teamId, installationId, linkId);
      } catch (error) {
        // Somebody was faster.
        if (extractErrorCode(error) !== "SHARE_LINK_NOT_FOUND") throw error;
      }
    },
    apply({ client }, _nothing, linkId) {
      // Takes the link off the list at once; the invalidation after it lets the service confirm
      // the rest.
      installedAppsCache.removeShareLink(client, installationId, linkId);
      void client.invalidateQueries({ queryKey: installedAppsCache.keys.shareLinks(installationId) });
      installedAppsCache.refetchShareUsersSoon(client, installationId);
    },
  });
