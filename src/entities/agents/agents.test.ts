// @vitest-environment jsdom
import { expect, test } from "vitest";
import type { PersonId } from "@/shared/lib/wire/ids";
import { agentFrameUrl, agentSettingsUrl } from "./addresses";
import { resolveAgentApp } from "./agentApp";
import { agentKindStyle } from "./kindStyle";
import { findAgentToken } from "./queries";
import { type Agent, type AgentToken, parseAgent, parseBuiltApp } from "./records";

const PAGE = "https://shifts.example/ui";
const agent = (fields: object = {}) => parseAgent({ id: 7, agent_global_id: "shifts", ...fields }) as Agent;

test.each([
  ["a list", [{ link: PAGE }], PAGE],
  ["a list as text", JSON.stringify([{ title: "?" }, { link: PAGE }]), PAGE],
  ["broken text", "[{", null],
  ["blanks", "  ", null],
  ["nothing", undefined, null],
])("the page of an agent is found in %s", (_, iframes, appUrl) => {
  expect(agent({ iframes }).appUrl).toBe(appUrl);
  const setting_url = "https://shifts.example/setup";
  expect(agent({ iframes, setting_url }).appUrl).toBe(appUrl ?? setting_url);
});

test("an agent is set up only on the web", () => {
  expect(agent({ setting_url: "https://a.example" }).settingUrl).toBe("https://a.example");
  expect(agent({ setting_url: "javascript:alert(1)" }).settingUrl).toBeNull();
  expect(parseAgent({ id: 7 })).toMatchObject({ id: "7", kindId: "7" });
});

test("the builder's own page wins, when it has one", () => {
  const built = (fields: object) => parseBuiltApp({ status: "running", has_ui: 1, ...fields });
  const known = agent({ name: "Смены", iframes: [{ link: PAGE }] });
  const own = built({ frontend_url: "https://built.example" });
  expect(resolveAgentApp(own, known)).toMatchObject({ url: "https://built.example", kindId: "shifts" });
  for (const other of [null, undefined, built({}), built({ has_ui: 0, iframe_src: "https://b.example" })]) {
    expect(resolveAgentApp(other, known)).toMatchObject({ url: PAGE, name: "Смены", status: "ready" });
  }
  expect(resolveAgentApp(null, agent())).toBeNull();
});

const reader = { token: "new", teamId: "1", agentId: "7", userId: "me" as PersonId };

test.each([
  ["https://a.example/", "https://a.example/?agent_token=new&team_id=1&agent_id=7&user_id=me"],
  [
    "https://a.example/?agent_token=old&team_id=2&user_id=",
    "https://a.example/?agent_token=new&team_id=2&user_id=me&agent_id=7",
  ],
  ["/ui", `${location.origin}/ui?agent_token=new&team_id=1&agent_id=7&user_id=me`],
  ["javascript:alert(1)", null],
  ["data:text/html,hi", null],
])("the frame of %s shows %s", (address, shown) => {
  expect(agentFrameUrl(address, reader)).toBe(shown);
});

test("a public page is told nothing about its reader", () => {
  expect(agentFrameUrl(PAGE, null)).toBe(PAGE);
});

test.each([
  ["/ui", `${location.origin}/ui/settings`],
  ["https://a.example/ui/?v=2#top", "https://a.example/ui/settings?v=2#top"],
  ["https://a.example", "https://a.example/settings"],
])("%s is set up at %s", (address, settings) => {
  expect(agentSettingsUrl(address)).toBe(settings);
});

test("a workspace without a token borrows one only when there is no choice", () => {
  const token = (token: string, expiresAt = 0): AgentToken => ({ kindId: "shifts", token, expiresAt });
  const tokens = new Map([
    ["1", [token("old", 1), token("new", 2)]],
    ["2", []],
  ]);
  expect(findAgentToken(tokens, "1", "shifts")).toBe("new");
  expect(findAgentToken(tokens, "2", "shifts")).toBe("new");
  expect(findAgentToken(tokens, "2", "reviews")).toBeNull();
  expect(findAgentToken(tokens.set("3", [token("third")]), "2", "shifts")).toBeNull();
});

test.each([
  ["mail-sorter", "", "Почта", "indigo"],
  ["routing", "", "Маршрутизация", "violet"],
  ["x", "Маршрут заявок", "Распределение", "violet"],
  ["reply_time", "", "Время ответа", "amber"],
  ["translator", "", "Агент", "teal"],
  ["", "", "Агент", "amber"],
  ["a", "", "Агент", "teal"],
])("an agent of the kind %j (%s) is called %s", (id, name, label, accent) => {
  expect(agentKindStyle(id, name)).toMatchObject({ label, accent });
});
