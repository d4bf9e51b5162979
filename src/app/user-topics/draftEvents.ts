import type { ServerComposerDraft } from "@/entities/drafts/records";
import { useThreadDraftsStore } from "@/entities/drafts/store";
import { replaceMentionTokens } from "@/entities/messages/plainText";
import { teamRosterMentionLookup } from "@/entities/team-overview/membersStore";
import { isComposerActive } from "@/entities/threads/activeComposers";

type Id = string;

export function draftChanged(teamId: string, threadId: Id, draft: ServerComposerDraft | null): void {
  const { copyServerDraft, markStored } = useThreadDraftsStore.getState();
  if (!isComposerActive(threadId)) copyServerDraft(teamId, threadId, draft);
  else if (draft) markStored(teamId, threadId, draft.text);
}

/** The viewer has sent this message, from whatever device. */
export function keepDraftUnlessSent(teamId: string, threadId: Id, message: string | null): void {
  const text = replaceMentionTokens(message ?? "", teamRosterMentionLookup);
  useThreadDraftsStore.getState().keepUnlessSent(teamId, threadId, text);
}
