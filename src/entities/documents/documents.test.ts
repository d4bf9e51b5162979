import { expect, test } from "vitest";
import { fuzzRecord } from "@/shared/lib/wire/fuzzRecord";
import { blockFingerprint, buildBlockIndex, extractHeadingSection } from "./blocks";
import { buildDocLink, type DocLinkRef, parseDocLink } from "./links";
import { normalizeDocumentRecord, parseDocumentVersion } from "./records";

test.each<[string, DocLinkRef | null, string?]>([
  ["qlo-doc:", null],
  ["qlo-doc:#b1", null],
  ["https://example.com", null],
  ["qlo-doc:d1", { docId: "d1" }],
  ["qlo-doc:d1#", { docId: "d1" }, "qlo-doc:d1"],
  ["qlo-doc:d1#b1:", { docId: "d1", blockId: "b1" }, "qlo-doc:d1#b1"],
  ["qlo-doc:d1#:ab12cd34", { docId: "d1", fingerprint: "ab12cd34" }],
  ["qlo-doc:d1#b1:ab12cd34", { docId: "d1", blockId: "b1", fingerprint: "ab12cd34" }],
])("the link %s is read and written", (href, ref, written = href) => {
  expect(parseDocLink(href)).toEqual(ref);
  if (ref) expect(buildDocLink(ref)).toBe(written);
});

test("a quoted block is found again, and known by its text", () => {
  expect([blockFingerprint(""), blockFingerprint("abc")]).toEqual(["811c9dc5", "1a47e90b"]);
  expect(blockFingerprint("я\r\nb\r")).toBe(blockFingerprint("я\nb\n"));
  const blocks = buildBlockIndex('До <a id="x"></a>\n<a  id="y" > </a> Текст ⟦BLKID:z⟧ Ещё\n');
  expect([...blocks].map(([id, { text }]) => [id, text])).toEqual([
    ["x", ""],
    ["y", "Текст"],
    ["z", "Ещё"],
  ]);
  expect(blocks.get("y")?.fingerprint).toBe(blockFingerprint("Текст"));
});

test.each([
  ["## план НА день\nкак было", "## План на день\nутро\n### Обед\nсуп"],
  ["Обед", "### Обед\nсуп"],
  ["суп", null],
  ["# Оба", null],
])("a quote %j without a block shows its section", (preview, section) => {
  const text =
    '# Неделя\n<a id="plan"></a>\n## План на день\nутро\n<a id="menu"></a>\n### Обед\nсуп\n<a id="next"></a>\n## Завтра\n';
  expect(extractHeadingSection(text, preview)).toBe(section);
});

test("a document has all its parts, whatever the service left out", () => {
  const wire = {
    id: "d1",
    title: "План",
    created_date: 1_700_000_000,
    author_created: { kind: "digital_user", id: "a1", name: "Бот" },
    author_last_updated: { kind: "user", id: "u1", name: "Анна", avatar_url: "/a.svg" },
  };
  const nobody = { userId: null, userName: null, agentId: null, agentName: null, avatarUrl: null };
  const anna = { ...nobody, userId: "u1", userName: "Анна", avatarUrl: "/a.svg" };
  expect(normalizeDocumentRecord(wire)).toStrictEqual({
    id: "d1",
    title: "План",
    text: "",
    createdAt: 1_700_000_000_000,
    attachments: [],
    authorCreated: { ...nobody, agentId: "a1", agentName: "Бот" },
    authorLastUpdated: anna,
  });
  const older = { user_id: "u1", user_name: "Анна", avatar_url: "/a.svg" };
  expect(parseDocumentVersion({ author: older })?.author).toEqual(anna);
  expect(normalizeDocumentRecord({ id: 1, created_date: "2024-01-01" })?.createdAt).toBe(0);
  fuzzRecord(wire, normalizeDocumentRecord);
  fuzzRecord({ ...wire, author: wire.author_created }, parseDocumentVersion);
});
