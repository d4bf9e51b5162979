import { readLocalJson, writeLocalJson } from "../storage/localStore";
import { asRecord, asText } from "../wire/fields";
import { normalizeWireId } from "../wire/wireId";

/**
 * A bridge dialog is reached through its bridge, which its thread id alone doesn't tell.
 * The last ones are kept, so that a link to a dialog works after a reload.
 */
const STORAGE_KEY = "qlo.bridge-dialog-threads.v1";
const STORED_DIALOGS = 200;

/** Begins the thread ids of dialogs that no thread mirrors. */
export const OUTSIDE_PREFIX = "outside:";

/**
 * Names a dialog everywhere in the client, also as the id of its thread: two bridges may reach the same contact, whose
 * dialogs then share their id outside. Paths take the ids as they came.
 */
export const outsideDialogKey = (bridgeId: string, dialogId: string): string =>
  `${OUTSIDE_PREFIX}${bridgeId.trim()}:${dialogId.trim()}`.toLowerCase();

const bridgeIds = new Map<string, string>();

export function registerBridgeDialogThread(threadId: unknown, bridgeId: unknown): void {
  const thread = normalizeWireId(threadId);
  const bridge = normalizeWireId(bridgeId);
  if (!thread || !bridge || bridgeIds.get(thread) === bridge) return;
  bridgeIds.set(thread, bridge);

  const stored = readStored();
  if (stored.get(thread) === bridge) return;
  stored.delete(thread);
  stored.set(thread, bridge);
  writeLocalJson(STORAGE_KEY, Object.fromEntries([...stored].slice(-STORED_DIALOGS)));
}

export function bridgeIdOfDialogThread(threadId: unknown): string | null {
  const thread = normalizeWireId(threadId);
  return thread && (bridgeIds.get(thread) ?? readStored().get(thread) ?? null);
}

/** Also of a dialog that no thread mirrors. */
export const bridgeIdOfDialog = (threadId: string): string | null =>
  threadId.startsWith(OUTSIDE_PREFIX) ? (threadId.split(":")[1] ?? null) : bridgeIdOfDialogThread(threadId);

function readStored(): Map<string, string> {
  const stored = new Map<string, string>();
  for (const [thread, value] of Object.entries(asRecord(readLocalJson(STORAGE_KEY)) ?? {})) {
    const bridge = asText(value);
    if (bridge) stored.set(thread, bridge);
  }
  return stored;
}
