import { act } from "react";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { useThreadDraftsStore } from "@/entities/drafts/store";
import { useBroadcastRecipientsStore } from "@/features/conversation/broadcastStore";
import type { MessageActs } from "@/features/conversation/threadData";
import { sampleMessage } from "@/features/sample-conversation/sampleMessages";
import { SampleThread } from "@/features/sample-conversation/sampleThread";
import type { SlashItem } from "@/features/text-input/composerText";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { Composer } from "./Composer";
import { forgetComposers } from "./composerOf";
import { useComposer } from "./useComposer";
import { type ComposerController, useComposerController } from "./useComposerController";

const ABOUT = { id: "1", teamId: "t", callThreadId: null, isGuest: true };

let composer: ComposerController;
let sendAside: ReturnType<typeof useComposer>["sendAside"];

function Spy() {
  composer = useComposerController();
  sendAside = useComposer().sendAside;
  return null;
}

async function openChat(acts?: Partial<MessageActs>) {
  const { host } = await showOnTestPage(
    <SampleThread about={ABOUT} act={acts}>
      <Composer />
      <Spy />
    </SampleThread>,
  );
  return host.querySelector("textarea") as HTMLTextAreaElement;
}

const writeIn = (field: HTMLTextAreaElement) => (text: string) =>
  act(async () => {
    Object.getOwnPropertyDescriptor(HTMLTextAreaElement.prototype, "value")?.set?.call(field, text);
    field.dispatchEvent(new Event("input", { bubbles: true }));
  });

const passFrame = () => act(() => new Promise((resolve) => requestAnimationFrame(resolve)));

beforeEach(() => {
  forgetComposers();
  useThreadDraftsStore.getState().clearAll();
});

test("an unfinished reply takes the focus from nobody, and one that is just begun does", async () => {
  useThreadDraftsStore.getState().setReplyDraft("t", "1", "theirs");
  const search = document.body.appendChild(document.createElement("input"));
  search.focus();
  const field = await openChat();
  await passFrame();
  expect(composer.replyToId).toBe("theirs");
  expect(document.activeElement).toBe(search);
  await act(async () => composer.setReplyToId("other"));
  expect(document.activeElement).toBe(field);
  search.remove();
});

test("people are offered while the keyboard of a phone puts their name together", async () => {
  vi.stubGlobal("matchMedia", () => Object.assign(new EventTarget(), { matches: true }));
  const field = await openChat();
  const write = writeIn(field);
  await write("@");
  await act(async () => field.dispatchEvent(new CompositionEvent("compositionstart", { bubbles: true })));
  await write("@тим");
  expect(composer.mentionCandidates.map(({ name }) => name)).toEqual(["Тимур Ахметов"]);
});

const enter = () => new KeyboardEvent("keydown", { key: "Enter", bubbles: true, cancelable: true });

test("a conversation without relations says at once that it has none to mention, and sends no search for one", async () => {
  const sendMessage = vi.fn(async () => null);
  const field = await openChat({ sendMessage });
  await writeIn(field)("/");
  const index = composer.slashItems.findIndex(({ id }) => id === "relations");
  await act(async () => composer.selectSlashItem(composer.slashItems[index] as SlashItem));
  expect(composer).toMatchObject({ slashCategory: "relations", slashItemsState: "empty" });
  await writeIn(field)("/смета");
  await act(async () => field.dispatchEvent(enter()));
  expect(sendMessage).not.toHaveBeenCalled();
  expect(field.value).toBe("/смета");
});

test.each([
  ["Спроси /help", "Спроси /help", ""],
  ["100 ₽/шт", "100 ₽/шт", ""],
  ["/", undefined, "/"],
])("Enter behind %j sends %j", async (text, sent, left) => {
  const sendMessage = vi.fn(async () => null);
  const field = await openChat({ sendMessage });
  await writeIn(field)(text);
  await act(async () => field.dispatchEvent(enter()));
  expect(sendMessage.mock.calls.flat()).toEqual(sent ? [expect.objectContaining({ text: sent })] : []);
  expect([field.value, composer.slashLevel]).toEqual([left, sent ? 1 : 2]);
});

test.each([
  ["", "theirs", null],
  ["Да", null, "theirs"],
])("a voice message beside %j answers %s, and what is written next %s", async (text, voice, next) => {
  const sendMessage = vi.fn(async () => null);
  const field = await openChat({ sendMessage });
  const quote = { text: "сроку", offset: 0 };
  await act(async () => composer.setReplyToId("theirs", quote));
  await writeIn(field)(text);
  const file = new File(["1"], "voice.ogg");
  await act(async () => sendAside("", [{ id: "v", type: "file", name: file.name, file }]));
  await writeIn(field)("Да");
  await act(async () => composer.handleSend());
  expect(sendMessage.mock.calls.flat()).toMatchObject([
    { text: "", replyToId: voice, ...(voice && { replyQuote: quote }) },
    { text: "Да", replyToId: next, ...(next && { replyQuote: quote }) },
  ]);
});

test("a voice message goes to the channels that the field names too, and a shared app doesn't", async () => {
  const store = useBroadcastRecipientsStore.getState();
  onTestFinished(store.clearAll);
  const recipients = [{ channelId: "3", channelThreadId: "8", label: "Новости" }];
  store.setSelection("t", "1", { enabled: true, recipients });
  const sendMessage = vi.fn(async (_message: object) => null);
  await openChat({ sendMessage });
  const file = new File(["1"], "voice.ogg");
  await act(async () => sendAside("", [{ id: "v", type: "file", name: file.name, file }]));
  await act(async () => sendAside("Приложение", [], { staysHere: true }));
  const [voice, app] = sendMessage.mock.calls.flat();
  expect(voice).toMatchObject({ publishedChannelThreads: [{ channel_id: "3", thread_id: "8" }] });
  expect(app).not.toHaveProperty("publishedChannelThreads");
});

test("a pinned message that isn't loaded is corrected too, and left as it is doesn't count as edited", async () => {
  const updateMessage = vi.fn(async () => {});
  const field = await openChat({ updateMessage });
  const pinned = sampleMessage({ id: "pinned", text: "Встреча в 10" });
  await act(async () => composer.startEditMessage("pinned", pinned));
  expect(field.value).toBe("Встреча в 10");
  await act(async () => composer.handleSend());
  expect(composer.editingMessageId).toBeNull();
  expect(updateMessage).not.toHaveBeenCalled();
});

test.each([
  [
    "cells of a table",
    { "text/html": "<td>", "text/plain": "6\t1 500\r\n2\t900\r\n" },
    0,
    "6 | 1 500\n2 | 900",
  ],
  ["code in a table", { "text/html": "<td><b>\treturn</b>", "text/plain": "{\n\treturn" }, 0, ""],
  ["a picture of a page", { "text/html": "<img>" }, 1, ""],
  ["a file", { "text/plain": "a.png" }, 1, ""],
])("%s can be pasted", async (_what, texts: Record<string, string>, count, text) => {
  const field = await openChat();
  const clipboardData = {
    files: [new File(["1"], "a.png", { type: "image/png" })],
    getData: (type: string) => texts[type] ?? "",
  };
  const paste = Object.assign(new Event("paste", { bubbles: true, cancelable: true }), { clipboardData });
  await act(async () => field.dispatchEvent(paste));
  expect(composer.attached).toHaveLength(count);
  expect(composer.composerText).toBe(text);
  // What is pasted as it is, the browser writes itself.
  expect(paste.defaultPrevented).toBe(count > 0 || text !== "");
});
