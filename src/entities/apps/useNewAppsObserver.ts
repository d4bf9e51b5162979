import { useEffect } from "react";
import { useViewerUuid } from "@/entities/users/viewerStore";
import { bindNewApps, observeApps } from "./newAppsStore";
import { useInstalledAppsQuery, useIsInstalledListPartial } from "./queries";

/** Notices apps that came from elsewhere. */
export function useNewAppsObserver({ enabled }: { enabled: boolean }): void {
  const viewerId = useViewerUuid();
  const account = enabled ? viewerId : null;
  const { data } = useInstalledAppsQuery({ enabled });
  const isPartial = useIsInstalledListPartial({ enabled });
  useEffect(() => {
    bindNewApps(account);
    if (account && data) observeApps(data, { isPartial });
  }, [account, data, isPartial]);
}
