// @vitest-environment jsdom
import { beforeEach, expect, test } from "vitest";
import { parseTeamOverview } from "@/entities/team-overview/records";
import { useRecentSurfacesStore } from "./store";
import { recentStripFitCount } from "./stripFit";
import { appSurfaceInfo, selectRecentSurfaceInfo } from "./surfaceInfo";
import { parseRecentSurface } from "./surfaces";

const UUID = "3c802ed4-dda4-4583-a12e-224bbbde6815";
const store = useRecentSurfacesStore.getState;

/**
 * Does what the recorder does for a path, but throws on one that is no place, so a typo in a test
 * can't pass unnoticed.
 */
function open(path: string, title: string | null = null) {
  const surface = parseRecentSurface(path);
  if (!surface) throw new Error(`${path} is no place`);
  store().record(surface, title);
}
const keys = () => store().list.map(({ key }) => key);

// The storage is emptied first, then the account is left and entered again, so that no list from
// the test before stays in the store. "Anna" is bound with a capital, while tests below return as
// "anna" and find the same places.
beforeEach(() => {
  localStorage.clear();
  store().bind(null);
  store().bind("Anna");
});

// Each row gives a path, its key and the path to reopen. Ids are put in lower case, a tab such as
// the kanban is dropped, and an older form of a thread leads to the present one. The id of a
// bridge is encoded twice: `a%252Fb` becomes `a/b` in the key but stays as it was in the path.
test.each([
  [`/chats/${UUID.toUpperCase()}`, `chat:${UUID}`, `/chats/${UUID}`],
  ["/teams/42/kanban", "stream:42", "/teams/42"],
  ["/streams/42/threads/7", "thread:7", "/teams/42/chats/7"],
  ["/bridges/a%252Fb/topic", "bridge:a/b", "/bridges/a%252Fb/topic"],
  ["/installed-apps/Mail", "app:mail", "/installed-apps/mail"],
  ["/chats/ABC", undefined, undefined],
  ["/teams/42/settings", undefined, undefined],
  ["/teams/new", undefined, undefined],
  ["/profile", undefined, undefined],
])("%s is remembered as %s", (path, key, reopened) => {
  const surface = parseRecentSurface(path);
  expect([surface?.key, surface?.path]).toEqual([key, reopened]);
});

test("a place that is opened again comes first under its name, and the 21st pushes out the oldest", () => {
  for (let id = 1; id <= 20; id++) open(`/chats/${id}`, `Чат ${id}`);
  // Opened without a title, so the name has to come from the entry that is already there.
  open("/chats/1");
  expect(store().list[0]).toMatchObject({ key: "chat:1", title: "Чат 1" });
  open("/chats/21");
  // Chat 2 is the oldest by now, since chat 1 has moved to the front.
  expect([keys().length, keys().includes("chat:2"), keys().includes("chat:1")]).toEqual([20, false, true]);
});

test("each account finds its own places again, also those of another tab", () => {
  open("/teams/42/chats/7", "План");
  const before = store().list;
  store().bind("boris");
  expect(keys()).toEqual([]);
  store().bind("anna");
  expect(store().list).toEqual(before);

  const key = "qlo.recentSurfaces.v1.anna";
  // A key that doesn't fit its path, a path that is no place, and no entry at all: each has to be
  // dropped.
  const broken = [{ ...before[0], key: "chat:8" }, { ...before[0], path: "javascript:" }, null];
  // The last entry repeats a key under another title, and the first one wins.
  localStorage.setItem(key, JSON.stringify([...broken, ...before, { ...before[0], title: "Второй" }]));
  // Sent by hand, because browsers send it only to the other tabs.
  window.dispatchEvent(new StorageEvent("storage", { key }));
  expect(store().list).toEqual(before);
});

test("only what a whole overview lacks is gone", () => {
  for (const path of ["/chats/1", "/chats/2", "/teams/3", "/teams/4/chats/5", "/teams/9/chats/6"]) open(path);
  const data = {
    chats: [{ id: 1, name: "Анна", type: "PERSONAL_CHAT" }],
    streams: [{ id: 4, title: "Поток", unread_threads: [{ id: 5, name: "Задача" }] }],
  };
  // Chat 1 gets its mark from this set, as nothing in its own data says that it is unread.
  const unreadIds = new Set(["1", "5"]);
  const look = (partial: boolean) => {
    const infos = selectRecentSurfaceInfo(store().list, unreadIds)(parseTeamOverview({ data, partial }));
    return Object.entries(infos).map(([key, { title, unread, exists }]) => [key, title, unread, exists]);
  };
  // Thread 5 has a title but null for `exists`, even though the overview lists it.
  const there = [
    ["thread:5", "Задача", true, null],
    ["chat:1", "Анна", true, true],
  ];
  for (const partial of [false, true]) {
    // What a partial overview lacks is unknown, not gone.
    const exists = partial ? null : false;
    const missing = ["thread:6", "stream:3", "chat:2"].map((key) => [key, null, false, exists]);
    expect(look(partial)).toEqual(expect.arrayContaining([...there, ...missing]));
  }
});

// Pills lie 6 px apart: three of 100 need 300 + 2 * 6 = 312, so 300 is too little and shows two.
// Four of 120 take 498 of the 560 and leave room for the menu button. A width of 0 hides nothing,
// and a first pill that is too wide hides the small one after it as well.
test.each([
  [[120, 120, 120, 120, 120], 560, 4],
  [[100, 100, 100], 300, 2],
  [[100, 100, 100], 312, 3],
  [[100, 100], 0, 2],
  [[400, 20], 300, 0],
])("of pills %j in %i px %i show", (widths, available, count) => {
  expect(recentStripFitCount(widths, available)).toBe(count);
});

// As with the overview, a missing app is gone only if the list is whole; otherwise `exists` is
// null.
test.each([
  ["a", false, "Почта", true],
  ["gone", false, null, false],
  ["gone", true, null, null],
])("the app %s, while the list is partial: %s", (id, isPartial, title, exists) => {
  const apps = [{ id: "a", name: "Почта" }];
  expect(appSurfaceInfo(id, { apps, isPartial })).toMatchObject({ title, exists });
});
