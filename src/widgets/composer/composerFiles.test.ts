import { expect, test, vi } from "vitest";
import { setLargeUploadsSupport } from "@/entities/uploads/support";
import { appToast } from "@/shared/lib/toast";
import { acceptComposerFiles, appendFiles, stillMissing } from "./composerFiles";

const fileOf = (name: string, size: number) =>
  Object.defineProperty(new File([], name), "size", { value: size });
const FILES = [fileOf("small", 1), fileOf("large", 300_000_000), fileOf("huge", 5 * 1024 ** 3)];

test.each([
  ["available", ["small", "large"], 1],
  ["missing", ["small"], 2],
] as const)("with large uploads %s the composer takes %j", (support, taken, refusals) => {
  const error = vi.spyOn(appToast, "error").mockReturnValue();
  setLargeUploadsSupport(support);
  const accepted = acceptComposerFiles([], FILES, { teamId: "t", threadId: "1" }, () => {});
  expect(accepted.map(({ name }) => name)).toEqual(taken);
  expect(error).toHaveBeenCalledTimes(refusals);
  setLargeUploadsSupport("unknown");
});

test("files that go out together are refused when they are attached, once they are too large in all", () => {
  const error = vi.spyOn(appToast, "error").mockReturnValue();
  setLargeUploadsSupport("available");
  const videos = ["1.mp4", "2.mp4", "3.mp4"].map((name) => fileOf(name, 80_000_000));
  const accept = (attached: File[], files: File[]) =>
    acceptComposerFiles(attached, files, { teamId: "t", threadId: "1" }, () => {}).map(({ name }) => name);
  expect(accept([fileOf("large", 300_000_000)], videos)).toEqual(["1.mp4", "2.mp4"]);
  expect(error).toHaveBeenCalledExactlyOnceWith(
    "Вместе файлы больше 200 МБ. Отправьте следующим сообщением: «3.mp4»",
  );
  // One that is dropped arrives twice.
  expect(accept(videos.slice(0, 2), videos.slice(0, 2))).toEqual(["1.mp4", "2.mp4"]);
  expect(error).toHaveBeenCalledOnce();
  setLargeUploadsSupport("unknown");
});

test("another file of the same name and size is attached too", () => {
  const scan = (lastModified: number) => new File(["1"], "scan.pdf", { lastModified });
  const [page, other] = [scan(1), scan(2)];
  const attached = appendFiles([], [page]);
  expect(appendFiles(attached, [page, other]).map(({ file }) => file)).toEqual([page, other]);
});

test.each([
  ["media", ["media", "file"]],
  ["file", ["file", "file"]],
  [undefined, ["media", "file"]],
] as const)("a picture and a document that were chosen as %s are sent as %j", (chosenAs, types) => {
  const files = ["image/png", "application/pdf"].map((type) => new File(["1"], type, { type }));
  expect(appendFiles([], files, chosenAs).map(({ type }) => type)).toEqual(types);
});

test("a large file counts as attached again also with another time", () => {
  const missing = ["отпуск.mp4", "море.mp4"].map(
    (name) => ({ name, size: 1, lastModified: 1, type: "media" }) as const,
  );
  const again = new File(["1"], "отпуск.mp4", { lastModified: 2 });
  expect(stillMissing(missing, [again])).toEqual([missing[1]]);
});
