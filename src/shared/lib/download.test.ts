// @vitest-environment jsdom
import { expect, test, vi } from "vitest";
import { downloadUrlAsFile } from "./download";

const MB = 1_000_000;

test.each([
  ["small", 4, 4, "blob:page"],
  ["large", 30 * MB, 30 * MB, "https://files.test/film"],
  ["large, as only its host tells", 0, 30 * MB, "https://files.test/film"],
])("a file that is %s is saved from where a closed tab doesn't lose it", async (_, size, told, source) => {
  const headers = { "content-length": String(told) };
  vi.stubGlobal("fetch", async (url: string) =>
    Object.defineProperty(new Response("film", { headers }), "url", { value: url }),
  );
  URL.createObjectURL = () => "blob:page";
  const saved: string[] = [];
  vi.spyOn(HTMLAnchorElement.prototype, "click").mockImplementation(function (this: HTMLAnchorElement) {
    saved.push(this.href);
  });
  await downloadUrlAsFile("https://files.test/film", "film.mp4", { size });
  expect(saved).toEqual([source]);
});
