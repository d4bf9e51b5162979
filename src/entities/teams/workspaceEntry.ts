import { readPageAddress } from "@/shared/lib/routes/pageAddress";
import { asRecord, asText } from "@/shared/lib/wire/fields";

/** The state of a navigation that leads into this workspace: addresses don't name it. */
export const inWorkspace = (workspaceId: string) => ({ workspaceId });

/** The state of a navigation by an address from outside that names no workspace: it may mean any of the viewer's. */
export const inSomeWorkspace = { isInSomeWorkspace: true };

/** Of an entry of the browser's history, by its state. Null where nothing is said. */
export const workspaceOf = (state: unknown): string | null => asText(asRecord(state)?.workspaceId);

/** What the router keeps as the state of the entry on the screen. */
const readState = () => asRecord(asRecord(history.state)?.usr);

/** Whether the page on the screen may be in another workspace. Of what is clicked in the client that isn't so. */
export const mayBeElsewhere = (): boolean => readState()?.isInSomeWorkspace === true;

/** For a page that was found: when it is gone later, another workspace only has one of the same number. */
export function noteFoundHere(): void {
  if (!mayBeElsewhere()) return;
  const { isInSomeWorkspace, ...state } = readState() ?? {};
  history.replaceState({ ...history.state, usr: state }, "");
}

export const readEntryWorkspace = () => workspaceOf(readState()) ?? readPageAddress(location.pathname).teamId;

/** A new tab has no state yet: its address was copied, or came with a push. To be called before the router reads it. */
export function noteFirstEntry(): void {
  if (history.state === null) history.replaceState({ usr: inSomeWorkspace }, "");
}

/** For whoever comes back to the entry, also after a reload. */
export function noteEntryWorkspace(workspaceId: string): void {
  if (readEntryWorkspace() === workspaceId) return;
  history.replaceState({ ...history.state, usr: { ...readState(), ...inWorkspace(workspaceId) } }, "");
}
