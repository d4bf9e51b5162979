// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from "vitest";
import { consumePathRequest } from "@/shared/lib/routes/appNavigationStore";
import { appContextFromPath } from "./appFrameContext";
import { followApp, readNavigationTarget } from "./appNavigation";
import { agentFrameSandbox, appFrameSandbox } from "./frameRights";

// Only the date is faked, so that the time in which followApp drops a repeat can be passed without
// waiting.
beforeEach(() => {
  vi.useFakeTimers({ toFake: ["Date"] });
  // Vitest calls the returned function after each test.
  return () => vi.useRealTimers();
});

/**
 * The ids are unknown because an app may send anything: a number, null, the text "null" or a piece
 * of path.
 */
const thread = (stream_id: unknown, thread_id: unknown) => ({ kind: "thread", stream_id, thread_id });
const path = (path: unknown) => ({ kind: "path", path });

// The refused paths leave this origin, are too long (a slash and 2048 letters make 2049) or reach
// a page that joins somebody to something. The last kind has to be found in any disguise:
// "%49nvite" decodes to "Invite", "/chats/../teams/keys" resolves to "/teams/keys", and the
// sign-in may carry the address in its next parameter.
test.each([
  [path("/chats/5?a=1#b"), { path: "/chats/5?a=1#b" }],
  [path("/teams/new"), { path: "/teams/new" }],
  [path("//evil.example/"), { error: "bad_path" }],
  [path("/\\evil.example/"), { error: "bad_path" }],
  [path(`/${"a".repeat(2048)}`), { error: "bad_path" }],
  [path("/%49nvite/team/key"), { error: "bad_path" }],
  [path("/chats/../teams/keys/key/accept"), { error: "bad_path" }],
  [path("/Call/key"), { error: "bad_path" }],
  [path("/team/5/42/7"), { path: "/team/5/42/7" }],
  [path("/team/5/teams/keys/key/accept"), { error: "bad_path" }],
  [path("/team/5/teams/%6Beys/key/accept"), { error: "bad_path" }],
  [path("/team//5//teams/KEYS/key/accept"), { error: "bad_path" }],
  [path("/login?next=/teams/keys/key/accept"), { error: "bad_path" }],
  [path("/Login?next=/invite/chat/key"), { error: "bad_path" }],
  [path("/.//evil.example/"), { error: "bad_path" }],
  [thread("42", 7), { path: "/teams/42/chats/7" }],
  [thread("42", null), { error: "thread_id_required" }],
  [thread("null", "7"), { error: "stream_id_required" }],
  [thread("42", "../7"), { error: "bad_id" }],
  [{ kind: "window" }, { error: "unsupported_target" }],
  [null, { error: "unsupported_target" }],
])("an app that asks for %j is led there, or told why not", (target, answer) => {
  expect(readNavigationTarget(target, { teamId: "t", isHidden: false })).toEqual(answer);
});

test("neither a hidden app nor one of no workspace leads anybody anywhere", () => {
  // The path itself is a good one; being hidden is reason enough to refuse it.
  const hidden = readNavigationTarget(path("/chats/5"), { teamId: "t", isHidden: true });
  expect(hidden).toEqual({ error: "unsupported_target" });
  // A thread needs a known workspace, whereas a path is read without one.
  const homeless = readNavigationTarget(thread("42", "7"), { teamId: null, isHidden: false });
  expect(homeless).toEqual({ error: "team_unknown" });
});

test("an app that asks twice for one place leads there once", () => {
  // followApp returns nothing, so its request is taken out of the store right after the call;
  // undefined means that it was dropped as a repeat.
  const follow = (path: string) => {
    followApp(path, "t");
    return consumePathRequest()?.path;
  };
  expect(follow("/teams/42/chats/7?a=1")).toBe("/teams/42/chats/7?a=1");
  // Other capitals and a closing slash still make the same place, and so does the older form of
  // the address on the next line.
  expect(follow("/Teams/42/chats/7/")).toBeUndefined();
  expect(follow("/streams/42/threads/7")).toBeUndefined();
  // A repeat is dropped while less than 4000 ms have passed, so at exactly 4000 the same place
  // opens again.
  vi.advanceTimersByTime(4000);
  expect(follow("/teams/42/chats/7")).toBe("/teams/42/chats/7");
  // Another place opens at once, though the clock hasn't moved.
  expect(follow("/chats/7")).toBe("/chats/7");
});

// "settings" is no id, so the app hears of channel 3 alone; "new" and "keys" in the place of a
// team's id give nothing at all.
test.each([
  ["/teams/42/chats/7", { view: "thread", stream_id: "42", thread_id: "7" }],
  ["/streams/42", { view: "stream", stream_id: "42" }],
  ["/chats/5?a", { view: "chat", chat_id: "5" }],
  ["/me/chats/15", { view: "chat", chat_id: "15" }],
  ["/channels/3/4", { view: "thread", channel_id: "3", thread_id: "4" }],
  ["/channels/3/settings", { view: "channel", channel_id: "3" }],
  ["/teams/new", null],
  ["/teams/keys/5/accept", null],
  ["/profile", null],
])("at %s an app is told what the user sees", (path, context) => {
  // A null context has to stay null and not become a record with only the workspace in it.
  expect(appContextFromPath(path, "t")).toEqual(context && { team_id: "t", ...context });
  expect(appContextFromPath(path, null)).toBeNull();
});

test.each([appFrameSandbox, agentFrameSandbox])(
  "a page on the client's own address gets none of the client's storage",
  (sandbox) => {
    expect(sandbox("https://app.example/?token=1")).toContain("allow-same-origin");
    for (const address of [`${location.origin}/app`, "/app", "https://"]) {
      expect(sandbox(address)).not.toContain("allow-same-origin");
    }
  },
);
