/*
 * Checks, with a fake line that only records what is sent, how `WebContents` treats a pop-up whose
 * first address was never held.
 */
import { EventEmitter } from "node:events";
import { expect, test, vi } from "vitest";
import type { BrowserWindow } from "./browserWindow.ts";
import type { Line } from "./chromium.ts";
import { WebContents } from "./webContents.ts";

test("a pop-up that went on before its first request could be held is loaded once more, for its start script", async () => {
  const send = vi.fn(async () => ({}));
  const line = Object.assign(new EventEmitter(), { send });
  const contents = new WebContents({} as BrowserWindow);
  await contents.attach(line as unknown as Line, "popup", undefined, "http://app/chats/1");
  const show = (url: string) => line.emit("Page.frameNavigated", { frame: { url } });
  show("about:blank");
  // The empty first document mustn't use up the one reload.
  expect(send).not.toHaveBeenCalledWith("Page.navigate", expect.anything());
  for (const url of ["http://app/chats/1", "http://app/chats/1", "http://app/chats/2"]) show(url);
  // Three navigations follow, but only the first causes a load: the second is that load arriving,
  // and the third is an ordinary one.
  const loads = send.mock.calls.filter(([method]: unknown[]) => method === "Page.navigate");
  expect(loads).toEqual([["Page.navigate", { url: "http://app/chats/1" }]]);
});
