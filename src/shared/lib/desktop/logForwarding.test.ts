// @vitest-environment jsdom
import { afterEach, expect, test, vi } from "vitest";
import { diagnosticsLog } from "../diagnostics/breadcrumbs";
import { installDesktopLogForwarding, redactDesktopLogData } from "./logForwarding";

afterEach(() => {
  delete window.qloDesktop;
  localStorage.clear();
});

function install() {
  const log = vi.fn();
  window.qloDesktop = { isDesktop: true, log };
  const stop = installDesktopLogForwarding();
  return { log, stop, messages: () => log.mock.calls.map(([scope, message]) => `${scope} ${message}`) };
}

test("the log learns what happened, but no word of a message and no token", () => {
  expect(
    redactDesktopLogData({
      threadId: "t-1",
      text: "Привет",
      token: "secret",
      payload: { a: "Привет", b: 2 },
      person: { about: "Привет" },
      tags: ["a".repeat(70), 5],
      reason: "b".repeat(100),
      count: 3,
      empty: null,
    }),
  ).toEqual({
    threadId: "t-1",
    payloadKeys: ["a", "b"],
    personKeys: ["about"],
    tags: ["a".repeat(64), "number"],
    reason: "b".repeat(64),
    count: 3,
    empty: null,
  });
  expect(redactDesktopLogData("Привет")).toBeUndefined();
});

test("each page forwards once, and leaves out who types and who is there", () => {
  const { log, stop, messages } = install();
  installDesktopLogForwarding()();
  diagnosticsLog.realtime("joined", { text: "Привет" });
  diagnosticsLog.realtime("presence_diff");
  diagnosticsLog.realtime("thread_typing_started");
  window.dispatchEvent(new Event("blur"));
  expect(messages()).toEqual(["window install", "logger:realtime joined", "window blur"]);
  expect(log).toHaveBeenCalledWith("logger:realtime", "joined", {});
  stop();
  diagnosticsLog.realtime("joined");
  window.dispatchEvent(new Event("focus"));
  expect(log).toHaveBeenCalledTimes(3);
});

test("who looks for a fault can hear everything", () => {
  localStorage.setItem("qlo.desktop-log.firehose", "1");
  const { stop, messages } = install();
  diagnosticsLog.realtime("typing");
  expect(messages()).toContain("logger:realtime typing");
  stop();
});
