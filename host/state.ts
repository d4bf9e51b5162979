import type { HostLog } from "./log.ts";
import { DEFAULT_JURISDICTION, type JurisdictionId } from "./server/upstreams.ts";

interface Host {
  /** Silent until the log file is open. */
  log: HostLog;
  /** Whose servers the pages reach. Pages tell it when they load and when it changes. */
  jurisdiction: JurisdictionId;
}

/** What the parts of the process know of each other. */
export const host: Host = {
  log: () => {},
  jurisdiction: DEFAULT_JURISDICTION,
};
