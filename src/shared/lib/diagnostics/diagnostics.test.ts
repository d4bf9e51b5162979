// @vitest-environment jsdom
import { expect, test, vi } from "vitest";
import { appendAuthJournal, authDebugLog, readAuthJournal } from "./authJournal";
import { diagnosticsLog, readDiagnostics, setDiagnosticsSink } from "./breadcrumbs";

test("the last 200 events are kept in order, and a failing listener stops none", () => {
  setDiagnosticsSink(() => {
    throw new Error("не пишется");
  });
  for (let n = 1; n <= 201; n++) diagnosticsLog.ws(`event ${n}`);
  setDiagnosticsSink(null);
  const events = readDiagnostics().map((entry) => entry.event);
  expect(events).toHaveLength(200);
  expect([events[0], events.at(-1)]).toEqual(["event 2", "event 201"]);
});

test("the journal survives a broken record and keeps the last 100 entries", () => {
  localStorage.setItem("qlo.auth-journal.v1", '{"at":1}');
  for (let n = 1; n <= 101; n++) appendAuthJournal(`event ${n}`, { n });
  const journal = readAuthJournal();
  expect(journal).toHaveLength(100);
  expect(journal[0]).toEqual({
    at: expect.stringMatching(/^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{3}[+-]\d\d:\d\d$/),
    event: "event 2",
    data: { n: 2 },
  });
  expect(Date.parse(journal[99]?.at ?? "")).toBeCloseTo(Date.now(), -4);
});

test("the debug log is silent until switched on, and shows only the start of a token", () => {
  const info = vi.spyOn(console, "info").mockImplementation(() => {});
  localStorage.setItem("accessToken", "12345678secret");
  authDebugLog("BEFORE");
  localStorage.setItem("__auth_debug", "1");
  authDebugLog("AFTER", { source: "test" });
  expect(info).toHaveBeenCalledOnce();
  expect(info.mock.calls[0]).toMatchObject([
    "[auth-debug]",
    "AFTER",
    { accessFp: "12345678", source: "test" },
  ]);
  expect(JSON.stringify(info.mock.calls)).not.toContain("secret");
});
