// @vitest-environment jsdom
import { expect, test } from "vitest";
import { PERSONAL_SPACE } from "@/entities/personal-chats/threadKey";
import { findDraftsOnlyHere } from "./findDraftsOnlyHere";
import { draftTold } from "./hearDrafts";
import { useThreadDraftsStore } from "./store";

test("only words that the service doesn't have are lost with the browser", () => {
  const { setDraft, setReplyDraft } = useThreadDraftsStore.getState();
  for (const id of ["1", "2"]) {
    const draft = { text: "Есть у сервиса", replyMessageId: null, updatedDate: Date.now() };
    draftTold("default", { kind: "chat", id }, draft);
  }
  setDraft("default", "2", "Изменено здесь");
  setDraft(PERSONAL_SPACE, "3", "Личное");
  setReplyDraft("default", "4", "9");
  const found = findDraftsOnlyHere(useThreadDraftsStore.getState().drafts);
  expect(found.map(({ text }) => text).sort()).toEqual(["Изменено здесь", "Личное"]);
});
