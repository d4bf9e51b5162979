import { EventEmitter } from "node:events";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { UpdateState } from "../../src/shared/lib/desktop/contract.ts";
import {
  createUpdateController,
  createUpdateStateLog,
  parseUpdateRequest,
  type UpdateClient,
} from "./updateController.ts";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function open({ auto = true } = {}) {
  const client = Object.assign(new EventEmitter(), {
    autoDownload: false,
    autoInstallOnAppQuit: false,
    logger: null,
    checkForUpdates: vi.fn(async () => null),
    downloadUpdate: vi.fn(async () => {}),
    quitAndInstall: vi.fn(),
  });
  const onBeforeInstall = vi.fn();
  const updates = createUpdateController({
    client: client as UpdateClient,
    currentVersion: "1.0.0",
    auto,
    onBeforeInstall,
    log: () => {},
    onState: () => {},
  });
  const tell = (event: string, details?: unknown) => {
    client.emit(event, details);
    const { status, version, percent } = updates.state;
    return [status, version, percent].filter((part) => part !== undefined).join(" ");
  };
  return { client, updates, tell, onBeforeInstall };
}

const V = { version: "1.1.0" };

test.each<[string, boolean, [event: string, details: unknown, state: string][]]>([
  [
    "loads by itself",
    true,
    [
      ["checking-for-update", undefined, "checking"],
      ["update-available", V, "downloading 1.1.0 0"],
      ["download-progress", { percent: 37.4 }, "downloading 1.1.0 37"],
      ["download-progress", { percent: 120 }, "downloading 1.1.0 100"],
      ["update-downloaded", {}, "ready 1.1.0"],
      ["checking-for-update", undefined, "ready 1.1.0"],
      ["update-not-available", undefined, "ready 1.1.0"],
      ["error", new Error("нет сети"), "ready 1.1.0"],
    ],
  ],
  [
    "waits for the user",
    false,
    [
      ["update-available", V, "available 1.1.0"],
      ["checking-for-update", undefined, "available 1.1.0"],
      ["error", new Error("нет сети"), "available 1.1.0"],
      ["update-not-available", undefined, "latest"],
      ["error", new Error("нет сети"), "error"],
    ],
  ],
])("a version that %s", (_what, auto, steps) => {
  const { tell } = open({ auto });
  for (const [event, details, state] of steps)
    expect(`${event}: ${tell(event, details)}`).toBe(`${event}: ${state}`);
});

test("who turns the automatic on gets the version that waits", () => {
  const { client, updates, tell } = open({ auto: false });
  tell("update-available", V);
  expect(updates.setAuto(true)).toMatchObject({ status: "downloading", percent: 0, auto: true });
  expect(client.downloadUpdate).toHaveBeenCalledOnce();
  expect(client.autoDownload).toBe(true);
});

test("the feed is asked often, but not for every glance at the window", async () => {
  const { client, updates, tell } = open();
  updates.start();
  await vi.advanceTimersByTimeAsync(15_000);
  expect(client.checkForUpdates).toHaveBeenCalledTimes(1);
  await vi.advanceTimersByTimeAsync(90_000);
  updates.checkSoon();
  expect(client.checkForUpdates).toHaveBeenCalledTimes(1);
  await vi.advanceTimersByTimeAsync(30_000);
  updates.checkSoon();
  expect(client.checkForUpdates).toHaveBeenCalledTimes(2);
  tell("update-downloaded", V);
  await vi.advanceTimersByTimeAsync(60 * 60_000);
  await updates.check();
  expect(client.checkForUpdates).toHaveBeenCalledTimes(2);
});

test("a launch waits for the feed, but not long", async () => {
  const { client, updates, tell } = open();
  client.checkForUpdates.mockImplementationOnce(async () => {
    tell("update-available", V);
    return null;
  });
  expect(await updates.checkAtLaunch(3000)).toBe("1.1.0");

  const slow = open();
  slow.client.checkForUpdates.mockReturnValueOnce(new Promise(() => {}));
  const found = slow.updates.checkAtLaunch(3000);
  await vi.advanceTimersByTimeAsync(3000);
  expect(await found).toBeNull();
  expect(await open({ auto: false }).updates.checkAtLaunch(3000)).toBeNull();
});

test("only a version that has been loaded is installed", () => {
  const { client, updates, tell, onBeforeInstall } = open();
  expect(updates.install()).toBe(false);
  expect(onBeforeInstall).not.toHaveBeenCalled();
  tell("update-downloaded", V);
  expect(updates.install({ silent: true })).toBe(true);
  expect(client.quitAndInstall).toHaveBeenCalledExactlyOnceWith(true, true);
});

test("the log has a line for each tenth of a download", () => {
  const log = vi.fn();
  const write = createUpdateStateLog(log);
  const states: Partial<UpdateState>[] = [
    { status: "checking" },
    ...[0, 4, 12, 19, 20].map((percent) => ({ status: "downloading" as const, percent })),
    { status: "ready" as const },
    { status: "ready" as const },
  ];
  for (const state of states) write({ status: "idle", currentVersion: "1.0.0", auto: true, ...state });
  expect(log.mock.calls.map(([, status, { percent }]) => [status, percent])).toEqual([
    ["downloading", 0],
    ["downloading", 12],
    ["downloading", 20],
    ["ready", undefined],
  ]);
});

test.each([null, "check", { op: "set-auto", enabled: "true" }, { op: "remove" }])(
  "%o asks for nothing",
  (value) => {
    expect(parseUpdateRequest(value)).toBeNull();
  },
);
