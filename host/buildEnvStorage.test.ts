import { mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, expect, test, vi } from "vitest";

const shell = vi.hoisted(() => ({ dir: "", clearStorageData: vi.fn() }));
vi.mock("electron", () => ({
  app: { isPackaged: true, getAppPath: () => shell.dir, getPath: () => shell.dir },
  session: { defaultSession: { clearStorageData: shell.clearStorageData } },
}));
const { enforceBuildEnvStorage } = await import("./buildEnvStorage.ts");

shell.dir = mkdtempSync(join(tmpdir(), "marker-"));
const marker = join(shell.dir, "desktop-env.json");
afterAll(() => rmSync(shell.dir, { recursive: true }));

const PUBLIC = '{"env":"production"}';
const TEST = '{"env":"develop"}';

test.each([
  ["the first start", null, 0, PUBLIC],
  ["the next one", PUBLIC, 0, PUBLIC],
  ["a damaged marker", "{", 0, PUBLIC],
  ["a start after a test build", TEST, 1, PUBLIC],
])("%s keeps the session, unless another build has left it", async (_what, before, wipes, after) => {
  shell.clearStorageData.mockReset();
  rmSync(marker, { force: true });
  if (before) writeFileSync(marker, before);
  await enforceBuildEnvStorage();
  expect(shell.clearStorageData).toHaveBeenCalledTimes(wipes);
  expect(readFileSync(marker, "utf8")).toBe(after);
});

test("what could not be cleared is tried again at the next start", async () => {
  shell.clearStorageData.mockRejectedValueOnce(new Error("занято"));
  writeFileSync(marker, TEST);
  await enforceBuildEnvStorage();
  expect(readFileSync(marker, "utf8")).toBe(TEST);
});
