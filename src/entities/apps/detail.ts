/*
 * Loads the detail of one installation, polls it, and runs operations on its domains. An operation
 * goes through runOperation to the service, and changeDomains works the answer into the same cache
 * entry that the query reads. That entry is then refetched, so the patch only bridges the time
 * until the service's own answer arrives.
 */
import { type UseQueryResult, useQuery, useQueryClient } from "@tanstack/react-query";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { activeTeam, type Reactions, useTeamMutation } from "@/entities/teams/useTeamMutation";
import { patchQueryData } from "@/shared/lib/query/cacheAccess";
import {
  activateDomain,
  attachDomain,
  type DomainChange,
  detachDomain,
  fetchInstallationDetail,
  type NewDomain,
  updateDomain,
} from "./api";
import { installedAppsCache } from "./cache";
import { isDomainIssuePending } from "./domains";
import type { AppDomain, InstallationDetail } from "./records";

const POLL_MS = { whileItChanges: 20_000, usual: 60_000 };

/** An ill app may recover, and a certificate may come. */
export function detailPollMs(detail: InstallationDetail | undefined): number {
  // Before the first answer there is no detail, and the usual pace applies. One domain that still
  // waits for its certificate is enough for the faster one.
  const changes = detail?.health?.state === "UNHEALTHY" || detail?.domains?.some(isDomainIssuePending);
  return changes ? POLL_MS.whileItChanges : POLL_MS.usual;
}

/** How an app is, and where it can be reached. */
export function useInstallationDetailQuery(
  installationId: string | null,
  { enabled = true }: { enabled?: boolean } = {},
): UseQueryResult<InstallationDetail> {
  // Read through a hook, so the query gets enabled once a workspace becomes active.
  const hasTeam = Boolean(useActiveWorkspaceId());
  return useQuery({
    queryKey: installedAppsCache.keys.detail(installationId ?? ""),
    // The team is looked up when the request starts, as the key doesn't name it. The empty id only
    // satisfies the types: without an id the query is disabled.
    queryFn: ({ signal }) => fetchInstallationDetail(activeTeam(), installationId ?? "", { signal }),
    // Worked out from the latest data, so the pace changes as soon as an answer shows a recovery.
    refetchInterval: ({ state }) => detailPollMs(state.data),
    enabled: enabled && hasTeam && Boolean(installationId),
  });
}

export type DomainOperation =
  | { kind: "attach"; body: NewDomain }
  | { kind: "activate"; domain: string }
  | { kind: "update"; body: DomainChange }
  | { kind: "detach"; domain: string };

function runOperation(
  teamId: string,
  installationId: string,
  operation: DomainOperation,
): Promise<AppDomain | null> {
  switch (operation.kind) {
    case "attach":
      return attachDomain(teamId, installationId, operation.body);
    case "activate":
      return activateDomain(teamId, installationId, operation.domain);
    case "update":
      return updateDomain(teamId, installationId, operation.body);
    case "detach":
      // Whatever the service answers is dropped, as nothing is stored any more.
      return detachDomain(teamId, installationId, operation.domain).then(() => null);
  }
}

/** What the list of domains is after an operation; null when its answer doesn't tell. */
export function changeDomains(
  domains: readonly AppDomain[],
  operation: DomainOperation,
  stored: AppDomain | null,
): AppDomain[] | null {
  // Has to come before the check of the answer: a detach gives null, and its domain would
  // otherwise stay in the list.
  if (operation.kind === "detach") return domains.filter(({ domain }) => domain !== operation.domain);
  if (!stored) return null;
  // The name is the requested one. Activating "a.example" in [a.example, b.example] replaces the
  // first in place, while attaching "c.example" appends it.
  const name = "body" in operation ? operation.body.domain : operation.domain;
  return domains.some(({ domain }) => domain === name)
    ? domains.map((known) => (known.domain === name ? stored : known))
    : [...domains, stored];
}

export function useInstallationDomainOps(installationId: string, reactions: Reactions<DomainOperation> = {}) {
  const client = useQueryClient();
  const refresh = () => void installedAppsCache.refetchDetailNow(client, installationId);
  return useTeamMutation<DomainOperation, AppDomain | null>({
    ...reactions,
    run: ({ teamId }, operation) => runOperation(teamId, installationId, operation),
    apply(_place, stored, operation) {
      patchQueryData<InstallationDetail>(client, installedAppsCache.keys.detail(installationId), (detail) => {
        // Without a cached detail, a list of domains or a usable answer, the entry stays as it is
        // and the refetch below brings the change.
        const domains = detail?.domains && changeDomains(detail.domains, operation, stored);
        return detail && domains ? { ...detail, domains } : detail;
      });
      refresh();
    },
    recover: refresh,
  });
}
