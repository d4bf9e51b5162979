// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from "vitest";
import { parseCatalogApp, parseInstallation } from "@/entities/apps/records";
import { serveTests } from "@/shared/lib/testService";
import { assistantAddition } from "./assistantText";
import { type AssistGrantsState, assistGrantFailureText, holdAssistGrants } from "./assistGrants";
import { composerAssistantEntries, composerLaunchUrl, takeAttachmentBudget } from "./composerAssistants";

const { control, place, signIn } = serveTests({ apps: true });

const install = (wire: object) => {
  const app = parseInstallation({
    id: "i",
    name: "Редактор",
    app_global_id: "g",
    dns_name: "app.example",
    ...wire,
  });
  if (!app) throw new Error("No such app");
  return app;
};
const catalog = [parseCatalogApp({ id: "g", tags: [" Attachment "] })].flatMap((app) => app ?? []);
const helper = (id: string, name: string) => ({ id, name, capabilities: [{ type: "composer_assistant" }] });

test.each([
  ["both of its helpers", { digital_users: [helper("1", "А"), helper("2", "Б")] }, ["А", "Б"]],
  ["its only helper by its own name", { digital_users: [helper("1", "А")] }, ["Редактор"]],
  ["no bot that does other things", { digital_user: { id: "1", capabilities: [{ type: "search" }] } }, []],
  ["an older app that takes files", { digital_user: { id: "1" } }, ["Редактор"]],
  ["no app without an address", { dns_name: null }, []],
])("the composer offers %s", (_name, wire, names) => {
  expect(composerAssistantEntries([install(wire)], catalog).map(({ name }) => name)).toEqual(names);
});

test("an assistant is told the conversation that it may read", () => {
  const thread = { threadId: "7", streamId: "3", bridgeId: null };
  const launch = { locale: "ru", theme: "dark" };
  const chat = composerLaunchUrl(install({}), { ...launch, place: { thread, isChat: true }, grant: null });
  expect(chat).toBe("https://app.example/?mode=composer&locale=ru&theme=dark&chat_id=7");
  const grant = { main: thread, granted: [thread] };
  const address = composerLaunchUrl(install({}), { ...launch, place: { thread, isChat: false }, grant });
  const params = new URL(address ?? "").searchParams;
  expect([...params.keys()].slice(3)).toEqual(["thread_id", "stream_id", "threads", "assist_threads"]);
  expect(params.get("threads")).toBe('[{"bridge_id":null,"stream_id":"3","thread_id":"7"}]');
});

test("an assistant attaches eight files, however many messages bring them", () => {
  const files = Array.from({ length: 5 }, (_, index) => new File(["x"], `${index}`));
  const first = takeAttachmentBudget({ files: 0, bytes: 0 }, files);
  const second = takeAttachmentBudget(first.budget, files);
  expect([first, second].map(({ accepted, dropped }) => [accepted.length, dropped])).toEqual([
    [5, false],
    [3, true],
  ]);
});

test("an assistant adds what still fits, and cuts nothing that was written", () => {
  expect(assistantAddition("", "раз\r\nдва")).toBe("раз\nдва");
  expect(assistantAddition("раз", "два")).toBe("\nдва");
  expect(assistantAddition("a".repeat(7998), "два")).toBe("\nд");
  expect(assistantAddition("a".repeat(9000), "два")).toBe("");
});

const GRANTS = { path: "/client-api/assist_grants" };
const asked = async () => {
  const log = (await control("GET", "/log?kind=request&path=/client-api/assist_grants")) as {
    method: string;
  }[];
  return log.map(({ method }) => method);
};
const hold = () => {
  const states: AssistGrantsState[] = [];
  const thread = { threadId: place("team").id, streamId: null, bridgeId: null };
  const end = holdAssistGrants({ teamId: "default", botId: place("helper").id, thread }, (state) =>
    states.push(state),
  );
  return { states, end };
};

beforeEach(() => signIn());

test("an assistant may read the conversation until its dialog closes", async () => {
  const { states, end } = hold();
  await vi.waitFor(() => expect(states).toHaveLength(1));
  expect(states[0]).toMatchObject({
    status: "ready",
    current: { granted: [{ threadId: place("team").id }] },
  });
  end();
  await vi.waitFor(async () => expect(await asked()).toEqual(["POST", "DELETE"]));
});

test("a right that arrives after the dialog has closed is given back, unless the next one needs it", async () => {
  await control("POST", "/rules", { method: "POST", ...GRANTS, delay_ms: 150 });
  const closed = hold();
  await vi.waitFor(async () => expect(await control("GET", "/rules")).toMatchObject([{ hits: 1 }]));
  closed.end();
  await vi.waitFor(async () => expect(await asked()).toEqual(["POST", "DELETE"]));
  expect(closed.states).toEqual([]);

  await control("POST", "/rules", { method: "POST", ...GRANTS, delay_ms: 150 });
  const left = hold();
  left.end();
  const next = hold();
  await vi.waitFor(() => expect(next.states).toHaveLength(1));
  await new Promise((resolve) => setTimeout(resolve, 200));
  expect((await asked()).filter((method) => method === "DELETE")).toHaveLength(1);
  next.end();
});

test.each([
  [{ status: 503 }, "Помощник сейчас недоступен — попробуйте чуть позже"],
  [{ status: 404, error_code: "ASSISTANT_NOT_FOUND" }, "Этот помощник больше недоступен"],
  [{ status: 404, error_code: "ROUTE_NOT_FOUND" }, null],
])("the service's answer %o is told as %s", async (answer, text) => {
  await control("POST", "/rules", { method: "POST", ...GRANTS, ...answer });
  const { states, end } = hold();
  await vi.waitFor(() => expect(states).toHaveLength(1));
  const [state] = states;
  expect(state?.status === "failed" ? assistGrantFailureText(state) : null).toBe(text);
  end();
});
