// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { holdTime, openTab, passTime, whileStorageLags } from "./testTabs";

type Tab = Awaited<ReturnType<typeof openTab>>;

let tab: Tab;
let other: BroadcastChannel;
let announced: unknown[];
const page = { pathname: "/chats/42", search: "?m=7", replace: vi.fn(), reload: vi.fn() };

beforeEach(async () => {
  tab = await openTab();
  await tab.saveRefreshToken("r1");
  tab.writeAccessToken("access", null);
  announced = [];
  other = new BroadcastChannel("qlo_token_sync");
  other.onmessage = ({ data }) => announced.push(data.type);
  page.pathname = "/chats/42";
  page.replace.mockReset();
  page.reload.mockReset();
  vi.stubGlobal("location", page);
  vi.spyOn(console, "warn").mockImplementation(() => {});
  vi.spyOn(console, "error").mockImplementation(() => {});
});

afterEach(() => {
  vi.useRealTimers();
  other.close();
});

const isSignedIn = async () => Boolean((await tab.readRefreshToken()) || tab.readAccessToken());
/** Sign-ins and sign-outs are told apart by their time. */
const aMomentLater = () => new Promise((resolve) => setTimeout(resolve, 5));

test("three failures at once sign out once and remember the place", async () => {
  await Promise.all([1, 2, 3].map(() => tab.handleAuthExpired("query-client")));
  await vi.waitFor(() => expect(announced).toEqual(["SIGN_OUT"]));
  expect(await isSignedIn()).toBe(false);
  expect(page.replace.mock.calls).toEqual([["/login?next=%2Fchats%2F42%3Fm%3D7"]]);
});

test("the way back names the workspace of the page, where there are several", async () => {
  tab.setCurrentContour("legacy");
  tab.setSessionHooks({ ...tab.getSessionHooks(), pageWorkspace: () => "7" });
  await tab.handleAuthExpired("query-client");
  expect(page.replace.mock.calls).toEqual([["/login?next=%2Fteam%2F7%2Fchats%2F42%3Fm%3D7"]]);
});

test.each([
  ["/login", []],
  ["//evil.example/x", [["/login"]]],
])("from %s it leads to %j", async (path, calls) => {
  page.pathname = path;
  await tab.handleAuthExpired();
  expect(page.replace.mock.calls).toEqual(calls);
});

test.each([
  ["query-client", false],
  ["auth-api", true],
])("all tabs learn whether the user wanted to leave: %s, %s", async (source, isWanted) => {
  const cleanUp = vi.fn(async () => {});
  tab.setAuthExpiredListener(cleanUp);
  const heard: unknown[] = [];
  other.onmessage = ({ data }) => heard.push(data);
  await tab.handleAuthExpired(source);
  await vi.waitFor(() => expect(heard).toMatchObject([{ type: "SIGN_OUT", isExpired: !isWanted }]));
  expect(cleanUp).toHaveBeenCalledWith(isWanted);
});

test("a clean-up that hangs does not keep a dead session", async () => {
  holdTime();
  tab.setAuthExpiredListener(() => new Promise(() => {}));
  const end = tab.handleAuthExpired();
  await passTime(4900);
  expect(page.replace).not.toHaveBeenCalled();
  await passTime(500);
  await end;
  expect(await isSignedIn()).toBe(false);
});

test("a database that hangs does not keep a dead session either", async () => {
  holdTime();
  vi.spyOn(indexedDB, "open").mockReturnValue(new IDBOpenDBRequest());
  const end = tab.handleAuthExpired();
  await passTime(8500);
  await end;
  expect(tab.readAccessToken()).toBeNull();
  expect(page.replace).toHaveBeenCalledOnce();
});

test("a late failure does not undo a sign-in made a moment ago", async () => {
  tab.markFreshLogin();
  await tab.handleAuthExpired("query-client");
  expect(await isSignedIn()).toBe(true);
});

test("a sign-out of another tab counts only when nobody has signed in since", async () => {
  const heard: string[] = [];
  tab.subscribeTokenSync(({ type }) => heard.push(type));
  const at = Date.now();
  await aMomentLater();
  await whileStorageLags(() => tab.saveRefreshToken("new"));
  other.postMessage({ type: "SIGN_OUT", at });
  other.postMessage({ type: "SIGN_OUT", at: Date.now() + 1 });
  await vi.waitFor(() => expect(heard).toEqual(["SIGN_IN", "SIGN_OUT"]));
});

test("a tab that follows another's sign-out tells nobody and still hears the next sign-in", async () => {
  const heard: string[] = [];
  tab.subscribeTokenSync(({ type }) => heard.push(type));
  await tab.handleAuthExpired("broadcast:sign_out");
  other.postMessage({ type: "SIGN_IN" });
  await vi.waitFor(() => expect(heard).toEqual(["SIGN_IN"]));
  expect(announced).toEqual([]);
});

test.each(["broadcast:sign_out", "query-client"])(
  "a sign-in during the clean-up is kept: %s",
  async (source) => {
    tab.setAuthExpiredListener(async () => {
      await aMomentLater();
      await whileStorageLags(() => tab.saveRefreshToken("new"));
    });
    await tab.handleAuthExpired(source);
    expect(await tab.readRefreshToken()).toBe("new");
    expect(page.reload).toHaveBeenCalledOnce();
  },
);
