import { expect, test, vi } from "vitest";
import type { AttachmentDragPayload } from "@/entities/attachments/dragData";
import type { AttachmentSource } from "@/entities/attachments/sourceOverride";
import { provideTestToken } from "@/shared/lib/session/provideTestToken";
import { appToast } from "@/shared/lib/toast";
import { attachDropped } from "./attachDropped";
import { citationBlock } from "./citationBlock";
import { findEmojiShortcodeQuery } from "./emojiShortcode";

test("a quote from a document keeps its end, whatever stands in it", () => {
  const citation = { docId: "d", blockId: "b1", fingerprint: "f00d", previewText: "" };
  expect(citationBlock({ ...citation, previewMarkdown: "Первый\n::: не конец" })).toBe(
    `\n:::qlo-citation{href="qlo-doc:d#b1:f00d" blockId="b1" fp="f00d"}\nПервый\n\u200b::: не конец\n:::\n`,
  );
  expect(citationBlock({ ...citation, docId: "", previewMarkdown: "" })).toBeNull();
});

const thread = { id: "1", teamId: "t", name: "Чат" };

async function drop(payload: Partial<AttachmentDragPayload>, source: AttachmentSource | null = null) {
  provideTestToken();
  const written = { insertDocument: vi.fn(), insertText: vi.fn() };
  const files: string[] = [];
  await attachDropped(
    { kind: "file", id: "7", ...payload },
    {
      written,
      handleFilesDropped: (dropped) => void files.push(...dropped.map(({ name }) => name)),
    },
    source ? { id: "gu:1", name: "Кира" } : thread,
    null,
    source,
  );
  return { files, text: written.insertText.mock.calls[0]?.[0] };
}

test("what is dragged from the lists of the chat is attached, linked or refused with a reason", async () => {
  const errors = vi.spyOn(appToast, "error").mockReturnValue();
  const hints = vi.spyOn(appToast, "info").mockReturnValue();
  vi.spyOn(console, "error").mockReturnValue();
  const answers = vi.fn(async () => new Response("x"));
  vi.stubGlobal("fetch", answers);

  expect((await drop({ name: "Смета", extension: "PDF" })).files).toEqual(["Смета.pdf"]);
  expect((await drop({ name: "Смета.PDF", extension: "pdf" })).files).toEqual(["Смета.PDF"]);
  const source = { scope: "personal", fetchBlob: async () => new Blob(["x"]) };
  expect((await drop({ name: "Личное.txt" }, source)).files).toEqual(["Личное.txt"]);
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
