import { act } from "react";
import { expect, test, vi } from "vitest";
import { normalizeAvatarImage } from "@/shared/lib/images/normalizeAvatarImage";
import { showOnTestPage } from "../showOnTestPage";
import { AvatarUploader } from "./AvatarUploader";

vi.mock("@/shared/lib/images/normalizeAvatarImage");

const MIB = 1024 * 1024;

async function showUploader() {
  const normalized: ((file: File) => void)[] = [];
  vi.mocked(normalizeAvatarImage).mockImplementation(
    () => new Promise((resolve) => normalized.push(resolve)),
  );
  const urls = new Set<string>();
  vi.spyOn(URL, "createObjectURL").mockImplementation((file) => {
    const url = `blob:${(file as File).name}`;
    urls.add(url);
    return url;
  });
  vi.spyOn(URL, "revokeObjectURL").mockImplementation((url) => void urls.delete(url));
  const onDrop = vi.fn();
  const page = await showOnTestPage(<AvatarUploader initialAvatar={null} onDrop={onDrop} />);
  const field = page.host.querySelector("input");
  const pick = (file: File) =>
    act(async () => {
      Object.defineProperty(field, "files", { value: [file], configurable: true });
      field?.dispatchEvent(new Event("change", { bubbles: true }));
    });
  const finish = (index: number, file: File) => act(async () => normalized[index]?.(file));
  return { ...page, onDrop, pick, finish, urls };
}

const picture = (name: string, size = 1, type = "image/png") =>
  new File([new Uint8Array(size)], name, { type });

test("of two pictures that were picked one after the other only the last is taken", async () => {
  const { host, onDrop, pick, finish, urls, show } = await showUploader();
  const [slow, quick] = [picture("slow"), picture("quick")];
  await pick(slow);
  await pick(quick);
  await finish(1, quick);
  await finish(0, slow);
  expect(onDrop.mock.calls).toEqual([[quick]]);
  expect(host.querySelector("img")?.src).toBe("blob:quick");
  await show(null);
  expect([...urls]).toEqual([]);
});

test.each([
  ["empty", () => picture("empty", 0), "Файл пустой. Выберите другой файл."],
  ["moving", () => picture("moving", 1, "image/gif"), "Недопустимый тип файла. Допустимы: JPEG, PNG, WEBP."],
  ["huge", () => picture("huge", 5 * MIB + 1), "Размер файла превышает 5.0MB."],
])("what can't be taken is told: %s", async (_, makeFile, text) => {
  const { host, onDrop, pick, finish } = await showUploader();
  // A large photo may be small by then.
  await pick(picture("large", 6 * MIB));
  await finish(0, makeFile());
  expect(onDrop.mock.calls).toEqual([[null, text]]);
  expect(host.querySelector("img")).toBeNull();
});
