import { describe, expect, test } from "vitest";
import { fuzzRecord } from "@/shared/lib/wire/fuzzRecord";
import { hasAttachmentDragData, readAttachmentDragData, setAttachmentDragData } from "./dragData";
import { canPreviewAttachmentInline, toInlineFile } from "./inlineView";
import { classifyMediaAttachment } from "./kinds";
import { toMediaItem } from "./mediaItem";
import { attachmentDisplayName, attachmentDownloadName, mediaDownloadFileName } from "./names";
import { type MessageAttachment, parseMessageAttachment } from "./records";

const media = (fields: Partial<MessageAttachment>): MessageAttachment => ({
  id: "a",
  type: "media",
  ...fields,
});

test.each([
  [
    { id: 5, type: "media", width: 3 },
    { id: "5", type: "media" },
  ],
  [
    { id: "A", type: {}, size: "5", url: "" },
    { id: "A", type: "file" },
  ],
  [
    { id: "a", type: "LINK", name: "https://a.b", upload_status: "LOST" },
    { id: "a", type: "link", name: "https://a.b" },
  ],
  ["a", null],
])("the attachment %j", (wire, attachment) => {
  expect(parseMessageAttachment(wire)).toEqual(attachment);
});

test.each([
  [media({}), "image"],
  [media({ extension: "WebM" }), "video"],
  [media({ extension: "ogg" }), "audio"],
  [media({ name: "Запись звонка" }), "audio"],
  [media({ name: "Запись звонка", extension: "webm" }), "video"],
  [media({ type: "file", extension: "png" }), "other"],
])("%j is shown as %s", (attachment, kind) => {
  expect(classifyMediaAttachment(attachment)).toBe(kind);
});

test("the viewer takes an address only when it can't carry a script", () => {
  const attachment = media({ name: "Кот", extension: "png", uploadStatus: "UPLOADING" });
  expect(toMediaItem({ ...attachment, url: "https://a.b/c" })).toEqual({
    id: "a",
    type: "image",
    name: "Кот",
    fileName: "Кот.png",
    url: "https://a.b/c",
  });
  expect(toMediaItem({ ...attachment, url: "javascript:alert(1)" })).toMatchObject({
    uploadStatus: "UPLOADING",
  });
  expect(toMediaItem(media({ extension: "mp3" }))).toBeNull();
  expect(toMediaItem(media({ extension: "mp3" }), { includeAudio: true })?.type).toBe("audio");
});

test.each([
  [{ name: "Отчёт: 1/2?", extension: "PDF" }, "Отчёт_ 1_2_.pdf"],
  [{ name: "report.Pdf", extension: ".pdf" }, "report.Pdf"],
  [{ name: "\u202Egnp.exe ..", extension: "" }, "gnp.exe"],
  [{ name: null, extension: "PDF" }, "файл.pdf"],
  [{ name: "x".repeat(200), extension: "a/b" }, `${"x".repeat(180)}.ab`],
])("%j is saved as %s", (file, name) => {
  expect(attachmentDownloadName(file)).toBe(name);
});

test.each([
  [{ name: "voice-1798614315336-4", extension: "mp4" }, "Голосовое сообщение"],
  [{ name: "videonote-1798614315336-4", extension: "mp4" }, "Видеосообщение"],
  [{ name: "voice-of-customer", extension: "pdf" }, "voice-of-customer.pdf"],
  [{ name: "Смета", extension: "xlsx" }, "Смета.xlsx"],
  [{ name: " ", extension: null }, "Файл"],
])("%j is listed as %s", (file, name) => {
  expect(attachmentDisplayName(file)).toBe(name);
});

test("a name gets its extension once", () => {
  expect([mediaDownloadFileName("Report.PDF", "pdf"), mediaDownloadFileName(" ", "png")]).toEqual([
    "Report.PDF",
    "file.png",
  ]);
});

describe("a file opens in a tab of its own", () => {
  test.each([
    ["image/png", 5, "png", true],
    ["image/svg+xml", 5, "png", false],
    ["image/png+xml", 5, "png", false],
    ["text/plain, text/html", 5, "txt", false],
    ["text/html", 5, "txt", false],
    ["application/octet-stream", 5, ".MD", true],
    ["", 5, "html", false],
    ["image/png", 11 * 1024 * 1024, "png", false],
  ])("of type %j, %i bytes, .%s: %s", (blobType, size, extension, isShown) => {
    expect(canPreviewAttachmentInline({ blobType, size, extension })).toBe(isShown);
  });

  test.each([
    ["", "md", "text/plain;charset=utf-8"],
    ["application/octet-stream", "png", "image/png"],
    ["text/plain", "txt", "text/plain;charset=utf-8"],
    ["image/png;a=b,text/html", "png", "image/png"],
    ["text/plain;charset=utf-8, text/html", "txt", "text/plain;charset=utf-8"],
    ["text/plain;charset=koi8-r", "txt", "text/plain;charset=koi8-r"],
  ])("%j with .%s as %s, so that the browser guesses nothing", (type, extension, shownAs) => {
    expect(toInlineFile(new Blob(["<b>"], { type }), { extension }).type).toBe(shownAs);
  });
});

describe("a file is dragged from a list", () => {
  const drag = () => {
    const data = new Map<string, string>();
    return {
      dataTransfer: {
        effectAllowed: "none",
        setData: (type: string, text: string) => void data.set(type, text),
        getData: (type: string) => data.get(type) ?? "",
        get types() {
          return [...data.keys()];
        },
      } as unknown as DataTransfer,
    };
  };

  test("into the composer, or as its address into any text", () => {
    const event = drag();
    expect([hasAttachmentDragData(event), readAttachmentDragData(event)]).toEqual([false, null]);
    const link = { kind: "link", id: "a", name: "Сайт", url: "https://a.b" } as const;
    setAttachmentDragData(event, link);
    expect([hasAttachmentDragData(event), readAttachmentDragData(event)]).toEqual([true, link]);
    expect(event.dataTransfer.getData("text/plain")).toBe("https://a.b");
  });

  test("unless another page made it up", () => {
    const read = (payload: unknown) => {
      const event = drag();
      event.dataTransfer.setData("application/x-qlo-attachment", JSON.stringify(payload) ?? "");
      return readAttachmentDragData(event);
    };
    const ids = ["", "a b", "../a", "a\\b", "a\n", 5];
    expect(ids.map((id) => read({ kind: "file", id }))).toEqual(ids.map(() => null));
    expect(read({ kind: "folder", id: "a" })).toBeNull();
    fuzzRecord({ kind: "file", id: "a", size: 5 }, read);
  });
});
