// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from "vitest";
import { serveTests } from "@/shared/lib/testService";
import { type AppsLayout, pinInAppsLayout, renameStack } from "./model";
import {
  applyRemoteAppsLayout,
  bindAppsLayout,
  changeAppsLayout,
  readAppsLayout,
  useAppsLayoutStore,
} from "./store";

const service = serveTests({ apps: true });
const ACCOUNT = "me";
const PATH = "/client-api/apps/layout";

interface Envelope {
  layout: AppsLayout | null;
  version: number;
}
/**
 * Asks the service directly, past the store, so a test compares what was really written.
 */
const stored = async () => (await service.control("GET", `/as/owner${PATH}`)) as Envelope;
/**
 * Plays the other device: it builds on the version that the service holds at the moment, and the
 * store isn't told.
 */
const changeElsewhere = async (change: (layout: AppsLayout) => AppsLayout) => {
  const { layout, version } = await stored();
  const body = { layout: change(layout ?? []), base_version: version };
  return (await service.control("PUT", `/as/owner${PATH}`, body)) as Envelope;
};
const shown = () => useAppsLayoutStore.getState();
/**
 * Both sides are read anew on each try, because the write runs in the background and the shown
 * layout may change meanwhile.
 */
const isWritten = () => vi.waitFor(async () => expect((await stored()).layout).toEqual(shown().layout));
const stackId = () => shown().layout?.find(({ type }) => type === "stack")?.id ?? "";
const rename = (name: string) => changeAppsLayout((layout) => renameStack(layout, stackId(), name));
/**
 * Binds the account before reading, and also serves as the second start within a test.
 */
const start = async () => {
  bindAppsLayout(ACCOUNT);
  await readAppsLayout("team");
};

beforeEach(async () => {
  // The browser's storage and the store are shared by the tests, so what one leaves behind would
  // reach the next.
  localStorage.clear();
  bindAppsLayout(null);
  await service.signIn();
});

test("changes of two devices are both kept", async () => {
  await start();
  // Comes after the start, so the rename below is made without knowledge of this pin.
  await changeElsewhere((layout) => pinInAppsLayout(layout, { kind: "stack", id: stackId() }));
  rename("Печи");
  await isWritten();
  // The new pin goes behind the two items before it, as pinInAppsLayout puts it last among the
  // pinned.
  expect(shown().layout).toMatchObject([{}, {}, { type: "stack", name: "Печи", pinned: true }]);
});

test("what was arranged while the service was away is sent with the next start", async () => {
  await start();
  await service.control("POST", "/rules", { path: PATH, method: "PUT", status: 503 });
  rename("Печи");
  // Waits for the mark of an unsent arrangement before the account is unbound; otherwise the
  // second start might have nothing to send.
  await vi.waitFor(() => expect(localStorage.getItem(`qlo.appsLayout.unsynced.v1.${ACCOUNT}`)).toBe("1"));
  bindAppsLayout(null);
  // The rule has no `times`, so it would refuse the write after the second start as well.
  await service.control("DELETE", "/rules");
  await start();
  await isWritten();
  expect(shown().layout?.at(-1)).toMatchObject({ name: "Печи" });
});

test("an arrangement that the service refuses gives way, and isn't sent again", async () => {
  await start();
  // Only one write is refused. A second attempt would get through and raise the version, which the
  // last check would notice.
  await service.control("POST", "/rules", { path: PATH, method: "PUT", status: 400, times: 1 });
  rename("Печи");
  await vi.waitFor(() => expect(shown()).toMatchObject({ remote: "server", version: 1 }));
  await vi.waitFor(() => expect(shown().layout?.at(-1)).toMatchObject({ name: "Склад" }));
  expect(await stored()).toMatchObject({ version: 1 });
});

test("where layouts aren't kept, they stay in this browser", async () => {
  // Without a method the rule also applies to reading, so the start itself gets the 404.
  await service.control("POST", "/rules", { path: PATH, status: 404, times: 1 });
  await start();
  expect(shown().remote).toBe("local");
  changeAppsLayout(() => [{ type: "app", id: "a" }]);
  // No read follows the new binding, so the layout has to come from what the browser keeps.
  bindAppsLayout(null);
  bindAppsLayout(ACCOUNT);
  expect(shown().layout).toEqual([{ type: "app", id: "a" }]);
});

test("old news changes nothing", async () => {
  await start();
  const { layout, version } = shown();
  // The same version counts as old, even with a different layout; `toBe` then checks that the
  // array wasn't replaced.
  applyRemoteAppsLayout({ layout: [], version: version ?? 0 });
  expect(shown().layout).toBe(layout);
  // A higher version is taken even when it skips some in between.
  applyRemoteAppsLayout({ layout: [], version: 7 });
  expect(shown()).toMatchObject({ layout: [], version: 7 });
});
