import { readPageAddress } from "@/shared/lib/routes/pageAddress";
import { asRecord, asText } from "@/shared/lib/wire/fields";

/** The state of a navigation that leads into this workspace: addresses don't name it. */
export const inWorkspace = (workspaceId: string) => ({ workspaceId });

/** Of an entry of the browser's history, by its state. Null where nothing is said. */
export const workspaceOf = (state: unknown): string | null => asText(asRecord(state)?.workspaceId);

/** What the router keeps as the state of the entry on the screen. */
const readState = () => asRecord(asRecord(history.state)?.usr);

export const readEntryWorkspace = () => workspaceOf(readState()) ?? readPageAddress(location.pathname).teamId;

/** For whoever comes back to the entry, also after a reload. */
export function noteEntryWorkspace(workspaceId: string): void {
  if (readEntryWorkspace() === workspaceId) return;
  history.replaceState({ ...history.state, usr: { ...readState(), ...inWorkspace(workspaceId) } }, "");
}
