// @vitest-environment jsdom
import { expect, test } from "vitest";
import { PERSONAL_SPACE } from "@/entities/personal-chats/threadKey";
import { findDraftsOnlyHere } from "./findDraftsOnlyHere";
import { useThreadDraftsStore } from "./store";

test("only words that the service doesn't have are lost with the browser", () => {
  const { setDraft, setReplyDraft, markStored } = useThreadDraftsStore.getState();
  setDraft("default", "1", "Есть у сервиса");
  markStored("default", "1", "Есть у сервиса");
  setDraft("default", "2", "Есть у сервиса");
  markStored("default", "2", "Есть у сервиса");
  setDraft("default", "2", "Изменено здесь");
  setDraft(PERSONAL_SPACE, "3", "Личное");
  setReplyDraft("default", "4", "9");
  const found = findDraftsOnlyHere(useThreadDraftsStore.getState().drafts);
  expect(found.map(({ text }) => text).sort()).toEqual(["Изменено здесь", "Личное"]);
});
