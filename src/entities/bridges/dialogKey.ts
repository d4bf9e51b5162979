import { OUTSIDE_PREFIX } from "@/shared/lib/addresses/bridgeDialogs";

/**
 * Names a dialog everywhere in the client, also as the id of its thread: two bridges may reach the same contact, whose
 * dialogs then share their id outside. Paths take the ids as they came.
 */
export const outsideDialogKey = (bridgeId: string, dialogId: string): string =>
  `${OUTSIDE_PREFIX}${bridgeId.trim()}:${dialogId.trim()}`.toLowerCase();
