import { ipcMain } from "electron";
import { expect, test, vi } from "vitest";
import { host } from "../state.ts";
import { listenRendererLog } from "./pageLog.ts";

vi.mock("electron", async () => ({ ipcMain: new (await import("node:events")).EventEmitter() }));

test("a page writes short entries of one line, marked as its own", () => {
  const log = vi.spyOn(host, "log").mockReturnValue();
  listenRendererLog();
  const send = (entry: unknown) => ipcMain.emit("qlo:log", {}, entry);
  send({ scope: "a\nb", message: "x".repeat(100) });
  send({ scope: "a", message: "fits", data: "y".repeat(598) });
  send({ scope: "a", message: "long", data: "y".repeat(599) });
  send({ scope: "a", message: "odd", data: 1n });
  for (const entry of [null, "a", { scope: "a" }, { scope: 1, message: "b" }]) send(entry);
  expect(log.mock.calls).toEqual([
    ["renderer:a b", "x".repeat(64), undefined],
    ["renderer:a", "fits", "y".repeat(598)],
    ["renderer:a", "long", { truncated: `"${"y".repeat(599)}` }],
    ["renderer:a", "odd", { unserializable: true }],
  ]);
});
