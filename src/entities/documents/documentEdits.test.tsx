import { beforeEach, expect, test, vi } from "vitest";
import { resetStepsOf } from "@/shared/lib/session/resetSteps";
import { serveTests } from "@/shared/lib/testService";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import {
  createThreadDocument,
  deleteThreadDocument,
  getThreadDocument,
  getThreadDocumentHistory,
  updateThreadDocument,
} from "./api";
import {
  deleteDocument,
  saveDocument,
  saveDocumentAsNew,
  showDocument,
  useDocumentEdit,
  writeDocument,
} from "./documentEdits";
import { useOpenDocumentsStore } from "./openDocuments";
import type { DocumentRecord } from "./records";

const { place, signIn } = serveTests();

let team: string;
let thread: { threadId: string; streamId?: string };
let edit: ReturnType<typeof useDocumentEdit>;

function Edit({ id }: { id: string }) {
  edit = useDocumentEdit(id);
  return null;
}

const tab = () => {
  const open = useOpenDocumentsStore.getState().openTabs.at(-1);
  if (!open) throw new Error("No document is open");
  return open;
};
const service = (id: string) => getThreadDocument(team, thread, id);
const change = (id: string, changes: { title?: string; text?: string }) =>
  updateThreadDocument(team, thread, id, changes);

function open(document: DocumentRecord | null) {
  const { openDocTab, openNewDocTab } = useOpenDocumentsStore.getState();
  if (document) openDocTab({ teamId: team, ...thread, docId: document.id, title: document.title });
  else openNewDocTab({ teamId: team, ...thread });
  showDocument(tab(), document);
}

/** What a screen would show now. */
async function look() {
  const { show } = await showOnTestPage(<Edit id={tab().id} />);
  await show(null);
  return edit;
}

beforeEach(async () => {
  for (const forget of [...resetStepsOf("typed"), ...resetStepsOf("state")]) forget();
  await signIn();
  team = place("team").id;
  const { id, stream_id: streamId } = place("gallery");
  thread = { threadId: id, streamId };
});

test("a new document saves itself, once, and what is written meanwhile too", async () => {
  open(null);
  writeDocument(tab().id, { text: "Раз" });
  const saved = saveDocument(tab().id);
  writeDocument(tab().id, { text: "Раз, два" });
  expect(await saved).toBe(true);
  const id = tab().docId ?? "";
  expect(await service(id)).toMatchObject({ title: "Новый документ", text: "Раз, два" });
  expect((await getThreadDocumentHistory(team, thread, id)).map(({ text }) => text)).toContain("Раз, два");

  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  writeDocument(tab().id, { text: "Три" });
  vi.advanceTimersByTime(3000);
  vi.useRealTimers();
  await vi.waitFor(async () => expect((await service(id)).text).toBe("Три"));
});

test("a new document with nothing but a title is kept, and one that nobody touched is none", async () => {
  open(null);
  expect(await saveDocument(tab().id)).toBe(true);
  expect(tab().docId).toBeNull();
  writeDocument(tab().id, { title: "Отпуск" });
  expect(await saveDocument(tab().id)).toBe(true);
  expect(await service(tab().docId ?? "")).toMatchObject({ title: "Отпуск", text: "" });
});

test("what somebody else writes is taken, unless it was changed here too", async () => {
  const document = await createThreadDocument(team, thread, { title: "План", text: "Утро" });
  open(document);
  showDocument(tab(), await change(document.id, { text: "День" }));
  writeDocument(tab().id, { title: "Наш план" });
  showDocument(tab(), await change(document.id, { text: "Вечер" }));
  showDocument(tab(), document);
  expect(await look()).toMatchObject({ words: { title: "Наш план", text: "Вечер" }, isOvertaken: false });
  writeDocument(tab().id, { text: "Вечер дома" });
  showDocument(tab(), await change(document.id, { text: "Ночь" }));
  expect(await look()).toMatchObject({ words: { text: "Вечер дома" }, isOvertaken: true });
  await saveDocument(tab().id);
  const versions = await getThreadDocumentHistory(team, thread, document.id);
  expect(versions.slice(0, 2).map(({ text }) => text)).toEqual(["Вечер дома", "Ночь"]);
});

test("the text of a document that was deleted elsewhere can be saved as a new one", async () => {
  const document = await createThreadDocument(team, thread, { title: "План", text: "" });
  open(document);
  await deleteThreadDocument(team, thread, document.id);
  writeDocument(tab().id, { text: "Труд" });
  expect(await saveDocument(tab().id)).toBe(false);
  expect((await look())?.failure).toBe("gone");
  expect(await saveDocumentAsNew(tab().id)).toBe(true);
  expect(await service(tab().docId ?? "")).toMatchObject({ title: "План", text: "Труд" });
});

test("a deleted document takes its window and what was written there along", async () => {
  const document = await createThreadDocument(team, thread, { title: "План", text: "" });
  open(document);
  const { id } = tab();
  writeDocument(id, { text: "Ещё в пути" });
  void saveDocument(id);
  await deleteDocument(id);
  await expect(service(document.id)).rejects.toMatchObject({ status: 404 });
  expect(useOpenDocumentsStore.getState().openTabs).toEqual([]);
  expect(await saveDocument(id)).toBe(true);
});

test("words that the service never got are there after a reload", async () => {
  const document = await createThreadDocument(team, thread, { title: "План", text: "" });
  open(document);
  writeDocument(tab().id, { text: "Не успел" });
  window.dispatchEvent(new Event("pagehide"));
  vi.resetModules();
  const reloaded = await import("./documentEdits");
  reloaded.showDocument(tab(), document);
  expect(await reloaded.saveDocument(tab().id)).toBe(false);
  const { provideTestToken } = await import("@/shared/lib/session/provideTestToken");
  provideTestToken(await signIn());
  expect(await reloaded.saveDocument(tab().id)).toBe(true);
  expect((await service(document.id)).text).toBe("Не успел");
});
