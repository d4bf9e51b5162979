import { isClean } from "./draftRules";
import type { Drafts } from "./draftsStorage";
import type { ThreadDraft } from "./records";

/** They are lost with what this browser keeps: the service has none of personal chats, dialogs and what it can't hear. */
export const findDraftsOnlyHere = (drafts: Drafts<ThreadDraft>): ThreadDraft[] =>
  Object.values(drafts).filter((draft) => draft.text.trim() && !isClean(draft));
