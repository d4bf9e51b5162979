import { act } from "react";
import { afterEach, expect, test, vi } from "vitest";
import type { AttachmentDragPayload } from "@/entities/attachments/dragData";
import { clearComposerHandovers, publishCitationRequest } from "@/entities/drafts/handovers";
import { useThreadDraftsStore } from "@/entities/drafts/store";
import { useComposerContext } from "@/features/conversation/threadContexts";
import type { ThreadData } from "@/features/conversation/threadData";
import { provideTestToken } from "@/shared/lib/session/provideTestToken";
import { appToast } from "@/shared/lib/toast";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { attachDropped } from "./attachDropped";
import CitationRequests from "./CitationRequests";
import { findEmojiShortcodeQuery } from "./emojiShortcode";
import { SampleComposerThread } from "./SampleComposerThread";

const DATA: Partial<ThreadData> = { isGuestThread: true };
const chat = (id: string) => ({ thread: { id, teamId: "t", name: id, callThreadId: null } });
const quote = (threadId: string, previewMarkdown: string) =>
  publishCitationRequest({
    ...{ teamId: "t", threadId, docId: "d", blockId: "b1", fingerprint: "f00d" },
    ...{ previewText: "", previewMarkdown },
  });
const block = (text: string) =>
  `\n:::qlo-citation{href="qlo-doc:d#b1:f00d" blockId="b1" fp="f00d"}\n${text}\n:::\n`;

afterEach(() => {
  clearComposerHandovers();
  useThreadDraftsStore.getState().clearAll();
});

function Field() {
  const composer = useComposerContext();
  const field = { current: document.querySelector("textarea") };
  return (
    <>
      <textarea
        value={composer.composerText}
        onChange={composer.handleComposerChange}
        onSelect={composer.handleComposerSelectionChange}
      />
      <CitationRequests composer={composer} field={field} />
    </>
  );
}

const show = (id: string) => (
  <SampleComposerThread key={id} data={DATA} info={chat(id)}>
    <Field />
  </SampleComposerThread>
);

test("a quote from a document waits for the composer of its own chat, and goes where one writes", async () => {
  useThreadDraftsStore.getState().setDraft("t", "1", "Смотри\n");
  quote("1", "Первый\n::: не конец");
  const page = await showOnTestPage(show("2"));
  const text = () => page.host.querySelector("textarea")?.value;
  expect(text()).toBe("");

  await page.show(show("1"));
  const first = `Смотри\n\n${block("Первый\n\u200b::: не конец")}`;
  expect(text()).toBe(first);

  const field = page.host.querySelector("textarea") as HTMLTextAreaElement;
  await act(async () => {
    field.focus();
    field.setSelectionRange(0, 6);
    quote("1", "Второй");
  });
  expect(text()).toBe(block("Второй") + first.slice(6));
  expect(field.selectionStart).toBe(block("Второй").length);
});

const thread = { id: "1", teamId: "t", name: "Чат" };

async function drop(payload: Partial<AttachmentDragPayload>) {
  provideTestToken();
  const insertDocumentReference = vi.fn();
  const insertTextAtCursor = vi.fn();
  const files: string[] = [];
  await attachDropped(
    { kind: "file", id: "7", ...payload },
    {
      insertDocumentReference,
      insertTextAtCursor,
      handleFilesDropped: (dropped) => void files.push(...dropped.map(({ name }) => name)),
    },
    thread,
    null,
  );
  return { files, text: insertTextAtCursor.mock.calls[0]?.[0] };
}

test("what is dragged from the lists of the chat is attached, linked or refused with a reason", async () => {
  const errors = vi.spyOn(appToast, "error").mockReturnValue();
  const hints = vi.spyOn(appToast, "info").mockReturnValue();
  vi.spyOn(console, "error").mockReturnValue();
  const answers = vi.fn(async () => new Response("x"));
  vi.stubGlobal("fetch", answers);

  expect((await drop({ name: "Смета", extension: "PDF" })).files).toEqual(["Смета.pdf"]);
  expect((await drop({ name: "Смета.PDF", extension: "pdf" })).files).toEqual(["Смета.PDF"]);
  expect((await drop({ kind: "link", name: "https://a.example/" })).text).toBe("https://a.example/");
  expect((await drop({ kind: "link", url: "javascript:alert(1)" })).text).toBeUndefined();

  expect((await drop({ size: 250_000_000 })).files).toEqual([]);
  expect(hints).toHaveBeenCalledOnce();
  answers.mockResolvedValue(Response.json({ error_code: "ATTACHMENT_EXPIRED" }, { status: 410 }));
  expect((await drop({})).files).toEqual([]);
  expect(errors).toHaveBeenCalledWith("Срок хранения файла истёк");
});

test.each([
  [":ура", "ура"],
  ["Ну :party_po", "party_po"],
  ["Строка\n:+1", "+1"],
  [":-1", "-1"],
  [":-D", null],
  ["Ну :-Р", null],
  [":у", null],
  ["в 10:30", null],
  ["https://a", null],
  [`:${"a".repeat(24)}`, "a".repeat(24)],
  [`:${"a".repeat(25)}`, null],
])("behind %j emoji are looked up by %j", (text, query) => {
  const found = findEmojiShortcodeQuery(`${text} и ещё`, text.length);
  expect(found).toEqual(query && { start: text.length - query.length - 1, query });
});
