// @vitest-environment jsdom
import { afterEach, expect, test, vi } from "vitest";
import { bindNewApps, markAllAppsSeen, markAppSeen, observeApps, useNewAppsSeenStore } from "./newAppsStore";
import { useOpenAppStore } from "./openAppStore";
import { useAppOpsStore } from "./operationsStore";
import { isWakeFailed, noteFailed, noteReady, useInstallationWakeStore, wakeOutcome } from "./wakeStore";

const apps = () => useOpenAppStore.getState();
const viewOf = (appId: string, url = "/") =>
  ({ teamId: "t", appId, title: appId, url, view: "app" }) as const;
const live = () => apps().live.map(({ appId, url }) => appId + url);

afterEach(() => {
  vi.useRealTimers();
  useOpenAppStore.setState(useOpenAppStore.getInitialState());
  bindNewApps(null);
  localStorage.clear();
});

test("three apps stay as they were left and where they are, and the one used longest ago makes room", () => {
  for (const id of ["a", "b", "c"]) apps().open(viewOf(id));
  apps().open(viewOf("a", "/board"));
  expect(live()).toEqual(["a/board", "b/", "c/"]);
  apps().minimize();
  expect(apps().resume("a")).toBe(true);
  expect(apps().target?.url).toBe("/board");
  apps().open(viewOf("d"));
  expect(live()).toEqual(["a/board", "c/", "d/"]);
  expect(apps().resume("b")).toBe(false);
  apps().close("c");
  apps().open(viewOf("b"));
  expect(live()).toEqual(["a/board", "d/", "b/"]);
});

test("an app and its settings are both kept, and make room together", () => {
  const shown = () => [apps().target?.appId, apps().target?.view];
  for (const id of ["a", "b", "c"]) apps().open(viewOf(id, "/app"));
  apps().open({ ...viewOf("a", "/settings"), view: "settings" });
  expect(live()).toEqual(["a/app", "b/app", "c/app", "a/settings"]);
  apps().minimize();
  apps().resume("a");
  expect(shown()).toEqual(["a", "settings"]);
  apps().resume("a", "app");
  apps().minimize();
  apps().resume("a");
  expect(shown()).toEqual(["a", "app"]);
  apps().resume("a", "settings");
  apps().closeSettings("a");
  expect([...shown(), ...live()]).toEqual(["a", "app", "a/app", "b/app", "c/app"]);

  apps().open({ ...viewOf("a", "/settings"), view: "settings" });
  apps().open(viewOf("b", "/app"));
  apps().open(viewOf("c", "/app"));
  apps().open(viewOf("d", "/app"));
  expect(live()).toEqual(["b/app", "c/app", "d/app"]);
  apps().open({ ...viewOf("e", "/settings"), view: "settings" });
  apps().closeSettings("e");
  expect([apps().target, ...live()]).toEqual([null, "c/app", "d/app"]);
});

test("only the app that was made large stays so", () => {
  apps().open(viewOf("a"));
  apps().toggleExpanded();
  apps().open(viewOf("a", "/board"));
  expect(apps().isExpanded).toBe(true);
  apps().close("b");
  expect(apps()).toMatchObject({ isExpanded: true, target: { appId: "a" } });
  apps().open(viewOf("b"));
  expect(apps().isExpanded).toBe(false);
  apps().close();
  expect(apps().target).toBeNull();
  expect(live()).toEqual(["a/board"]);
});

test("nothing else is done to an app that is being stopped", () => {
  const { begin, settle, end } = useAppOpsStore.getState();
  settle("a");
  expect([begin("a", "stop"), begin("a", "start"), begin("b", "start")]).toEqual([true, false, true]);
  settle("a");
  expect(useAppOpsStore.getState().ops.a).toMatchObject({ kind: "stop", phase: "settling" });
  end("a");
  expect(begin("a", "start")).toBe(true);
});

test("an app has woken or failed by what was told since it was asked", () => {
  vi.useFakeTimers({ now: 1000 });
  const { getState } = useInstallationWakeStore;
  noteFailed("a");
  expect([wakeOutcome(getState(), "a", 1001), isWakeFailed(getState(), "a")]).toEqual(["waking", true]);
  expect(wakeOutcome(getState(), "a", 1000)).toBe("failed");
  vi.setSystemTime(2000);
  noteReady("a");
  expect([wakeOutcome(getState(), "a", 1000), isWakeFailed(getState(), "a")]).toEqual(["awake", false]);
});

test("an app that came from elsewhere is new until it was seen", () => {
  const unseen = () => [...useNewAppsSeenStore.getState().unseen];
  const list = (...ids: string[]) => ids.map((id) => ({ id }));
  bindNewApps("U1");
  observeApps(list("a"), { isPartial: true });
  observeApps(list("a", "b"));
  expect(unseen()).toEqual([]);
  observeApps(list("a", "b", "c", "d"));
  expect(unseen()).toEqual(["c", "d"]);
  markAppSeen("c");
  // Launched here, and listed a moment later.
  markAppSeen("e");
  observeApps(list("a", "b", "c", "d", "e"));
  expect(unseen()).toEqual(["d"]);

  bindNewApps("u2");
  observeApps(list("a"));
  bindNewApps("u1");
  observeApps(list("a", "b", "c", "d"));
  expect(unseen()).toEqual(["d"]);
  markAllAppsSeen();
  expect(unseen()).toEqual([]);

  localStorage.setItem("qlo.newAppsSeen.v1.u3", "{");
  bindNewApps("u3");
  observeApps(list("a", "b"));
  expect(unseen()).toEqual([]);
});
