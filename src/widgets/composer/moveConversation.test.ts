// @vitest-environment jsdom
import { expect, test } from "vitest";
import { conversationKey } from "@/entities/conversations/key";
import { useThreadDraftsStore } from "@/entities/drafts/store";
import { listThreadOutbox, writeOutboxRecord } from "@/entities/outbox/outboxRecords";
import { PAGE_ID } from "@/entities/outbox/pageLife";
import { outsideDialogKey } from "@/shared/lib/addresses/bridgeDialogs";
import { moveConversation } from "./moveConversation";

test("a dialog that gets a thread later takes its draft and unsent messages along, also those of an earlier page", () => {
  const threadId = outsideDialogKey("b", "Anna@example.com:1");
  useThreadDraftsStore.getState().setDraft("t", threadId, "Завтра");
  const unsent = { teamId: "t", threadId, text: "Уже", hadAttachments: false, createdAt: Date.now() };
  for (const page of [PAGE_ID, "gone"]) writeOutboxRecord(page, { ...unsent, clientId: page, page });
  moveConversation(conversationKey("t", threadId), conversationKey("t", "9"));
  expect(useThreadDraftsStore.getState().drafts).toMatchObject({ "t:9": { text: "Завтра" } });
  expect([threadId, "9"].map((id) => listThreadOutbox("t", id).length)).toEqual([0, 2]);
});
