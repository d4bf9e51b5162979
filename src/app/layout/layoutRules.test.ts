import { expect, test } from "vitest";
import { AuthExpiredError } from "@/shared/lib/session/errors";
import { contentState } from "./contentState";
import { parentRouteOnEscape } from "./parentRoute";

test.each([
  ["/chats/5", "/"],
  ["/chats/5/", "/"],
  ["/teams/5/chats/a%2Fb?tab=1", "/teams/5"],
  ["/me/chats/5", "/me"],
  ["/teams/5/kanban", null],
  ["/settings", null],
  ["/", null],
])("Escape at %s leads to %s", (path, parent) => {
  expect(parentRouteOnEscape(path)).toBe(parent);
});

const start = {
  isOnAuthPage: false,
  sessionCheckPending: false,
  isSessionEnding: false,
  authInitComplete: true,
  isLoaded: true,
  isLoading: false,
  teamToken: { isThere: true, isFetching: false, error: null },
};
const noToken = { isThere: false, isFetching: false, error: new Error("lost") };

test.each([
  ["page", {}],
  ["page", { isOnAuthPage: true, isLoaded: false, teamToken: null }],
  ["checking", { isOnAuthPage: true, sessionCheckPending: true }],
  ["checking", { isSessionEnding: true }],
  ["checking", { isSessionEnding: true, isLoaded: false, teamToken: null }],
  ["notConnected", { teamToken: noToken }],
  ["connecting", { teamToken: { ...noToken, isFetching: true } }],
  ["connecting", { teamToken: { ...noToken, error: new AuthExpiredError() } }],
  ["loading", { isLoaded: false, authInitComplete: false, teamToken: null }],
  ["loading", { isLoaded: false, isLoading: true, teamToken: null }],
  ["unavailable", { isLoaded: false, teamToken: null }],
])("shows %s when %o", (expected, facts) => {
  expect(contentState({ ...start, ...facts })).toBe(expected);
});
