import { QueryClient } from "@tanstack/react-query";
import { beforeEach, expect, test, vi } from "vitest";
import { type InstalledApps, installedAppsCache } from "@/entities/apps/cache";
import { useOpenAppStore } from "@/entities/apps/openAppStore";
import { isWakeFailed, useInstallationWakeStore } from "@/entities/apps/wakeStore";
import { billingCache } from "@/entities/billing/cache";
import { cancelRefetches } from "@/shared/lib/query/refetchSoon";
import { appToast } from "@/shared/lib/toast";
import { fuzzRecord } from "@/shared/lib/wire/fuzzRecord";
import { applyAppsEvent } from "./appEvents";

const { keys } = installedAppsCache;
let client: QueryClient;
const tell = (event: string, payload: unknown, viewerId: string | null = "me") =>
  applyAppsEvent({ client, teamId: "t", viewerId }, event, payload);
const installed = () => client.getQueryData<InstalledApps>(keys.installed)?.installations ?? [];
const view = (appId: string) =>
  ({ teamId: "t", appId, title: appId, url: `https://${appId}.example/`, view: "app" }) as const;

beforeEach(() => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"] });
  client = new QueryClient({ defaultOptions: { queries: { gcTime: Number.POSITIVE_INFINITY } } });
  const installations = ["a", "b"].map((id) => ({ id, name: id, role: "USER" as const, isOwner: false }));
  client.setQueryData<InstalledApps>(keys.installed, { installations, wholeOn: null });
  useOpenAppStore.getState().open(view("b"));
  useOpenAppStore.getState().open(view("a"));
  const info = vi.spyOn(appToast, "info").mockImplementation(() => {});
  return () => {
    cancelRefetches();
    useOpenAppStore.setState({ target: null, live: [] });
    info.mockRestore();
    vi.useRealTimers();
  };
});

test.each([
  ["the shown app, taken from the viewer", "app_share_revoked", { app_id: "A", user_id: "ME" }, ["b"], true],
  ["a hidden app, taken from the viewer", "app_share_revoked", { app_id: "b", user_id: "me" }, ["a"], false],
  ["an app that was removed", "app_removed", { app_id: "a" }, ["b"], false],
  ["an app, taken from somebody else", "app_share_revoked", { app_id: "a", user_id: "x" }, ["b", "a"], false],
  ["an app, taken from nobody knows whom", "app_share_revoked", { app_id: "a" }, ["b", "a"], false],
])("%s: what stays open, and whether it is told", (_, event, payload, open, isTold) => {
  tell(event, payload);
  expect(useOpenAppStore.getState().live.map(({ appId }) => appId)).toEqual(open);
  expect(installed().map(({ id }) => id)).toEqual([...open].sort());
  expect(vi.mocked(appToast.info).mock.calls).toEqual(isTold ? [["Доступ к приложению отозван"]] : []);
});

test("an event changes what it names, and never the viewer's own part in the app", () => {
  tell("app_updated", { app_id: "a", installation: { name: "Новое", role: "OWNER", is_owner: true } });
  tell("app_balance_settings_updated", { app_id: "a", low_balance_threshold: 5 });
  expect(installed()[0]).toMatchObject({
    name: "Новое",
    role: "USER",
    isOwner: false,
    lowBalanceThreshold: 5,
  });
});

test("what apps will cost is asked for anew when one stops", () => {
  client.setQueryData(billingCache.keys.upcoming, { installations: [] });
  tell("app_updated", { app_id: "a", installation: { status: "STOPPED" } });
  vi.advanceTimersByTime(1000);
  expect(client.getQueryState(billingCache.keys.upcoming)?.isInvalidated).toBe(true);
});

test("an app that failed to wake can still get ready", () => {
  const hasFailed = () => isWakeFailed(useInstallationWakeStore.getState(), "a");
  tell("app_wake_failed", { app_id: "a" });
  expect(hasFailed()).toBe(true);
  vi.advanceTimersByTime(10);
  tell("app_ready", { app_id: "A" });
  expect(hasFailed()).toBe(false);
});

test("no event breaks anything, whatever it brings", () => {
  const payload = {
    app_id: "a",
    offer_id: "o",
    user_id: "me",
    user_ids: ["me"],
    installation: {},
    result: "FAILED",
  };
  for (const event of ["app_updated", "app_shared", "app_access_updated", "app_transfer_finished", "other"]) {
    fuzzRecord(payload, (broken) => tell(event, broken), { rounds: 100 });
  }
  expect(installed()).toHaveLength(2);
});
