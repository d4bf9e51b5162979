import { expect, test } from "vitest";
import { parseStream } from "@/entities/streams/records";
import { buildStreamCreateBody, buildStreamPatchBody } from "./bodies";
import { rebaseEdit } from "./rebaseEdit";
import { newStreamSettings, readStreamSettings, type StreamSettings, withAdminDigitalUsers } from "./records";

function stored(more: object = {}): StreamSettings {
  const stream = parseStream({
    id: 7,
    title: "Кухня",
    is_private: false,
    admins: [{ user_id: 1, user_name: "Анна" }],
    statuses: [
      { id: 10, name: "Новые", color: "#123456" },
      { id: 11, name: "Done", color: "#654321", enabled: false },
    ],
    custom_fields: [
      { id: 20, name: "Вид", type: "SELECT", values: [{ id: 30, name: "Хлеб", enabled: false }] },
    ],
    ...more,
  });
  if (!stream) throw new Error("Not a stream");
  return readStreamSettings(stream);
}

const status = (id: string, name: string) => ({ id, name, color: "#4CAF50", position: 0, enabled: true });

test.each<[string, Partial<StreamSettings>, object]>([
  ["nothing", {}, {}],
  ["the name", { name: "Печь" }, { title: "Печь", name: "Печь" }],
  ["who sees it", { isPrivate: true }, { is_private: true }],
  [
    "the administrators",
    { administrators: [{ id: "2", name: "Борис" }] },
    { admins: [{ id: 2, user_id: 2 }] },
  ],
  [
    "one more status",
    { statuses: [...stored().statuses, status("status_1", "Ждёт")] },
    {
      statuses: [
        { id: 10, name: "Новые", color: "#123456", position: 0, is_done_threads: false },
        { id: 11, name: "Done", color: "#654321", position: 1, enabled: false, is_done_threads: true },
        { name: "Ждёт", color: "#4CAF50", position: 2, is_done_threads: false },
      ],
    },
  ],
])("a save sends only what was changed: %s", (_, changes, body) => {
  expect(buildStreamPatchBody({ ...stored(), ...changes }, stored())).toEqual(body);
});

test("where the service knows no private streams, none is asked for", () => {
  const settings = stored({ is_private: undefined });
  expect(buildStreamPatchBody({ ...settings, isPrivate: true }, settings)).toEqual({});
  expect(buildStreamCreateBody(settings)).not.toHaveProperty("is_private");
  // Nothing tells what it knows.
  expect(buildStreamCreateBody(newStreamSettings({ streams: [] }))).toHaveProperty("is_private", true);
});

test("an administrator isn't listed once more among the members, where taking him out would do nothing", () => {
  const users = [
    { id: 1, name: "Анна" },
    { id: 2, name: "Борис" },
  ];
  expect(stored({ users }).users).toEqual([{ id: "2", name: "Борис" }]);
});

test("a new stream has the date that every stream has, once and first", () => {
  const [field] = stored().customFields;
  if (!field) throw new Error("No field");
  const settings = { ...stored(), customFields: [field, { ...field, id: "field_1", name: "Дата начала" }] };
  expect(buildStreamCreateBody(settings)).toMatchObject({
    custom_fields: [
      { name: "start_date", position: 0 },
      { name: "Вид", position: 1, values: [{ name: "Хлеб", enabled: false }] },
    ],
  });
});

const mine = (changes: Partial<StreamSettings>) => ({
  baseline: stored(),
  now: { ...stored(), ...changes },
});

test("of a list in a field each keeps the options that he has added, and what another took out stays out", () => {
  const option = (id: string, name: string) => ({ id, name, enabled: true, default: false, position: 0 });
  const withOptions = (...values: ReturnType<typeof option>[]) =>
    stored().customFields.map((field) => ({ ...field, values }));
  const [old, gone, theirs, own] = ["Хлеб", "Соль", "Чай", "Мёд"].map((name, at) =>
    option(`${at + 1}`, name),
  );
  if (!old || !gone || !theirs || !own) throw new Error("No options");
  const edit = {
    baseline: { ...stored(), customFields: withOptions(old, gone) },
    now: { ...stored(), customFields: withOptions({ ...old, name: "Батон" }, gone, own) },
  };
  const { now } = rebaseEdit(edit, { ...stored(), customFields: withOptions(old, theirs) });
  expect(now.customFields).toEqual(withOptions({ ...old, name: "Батон" }, theirs, own));
});

test("a description that somebody is writing doesn't change under his hands", () => {
  const newest = { ...stored(), name: "Печь", description: "Его" };
  const { baseline, now } = rebaseEdit(mine({ description: "Моё" }), newest);
  expect(now).toEqual({ ...newest, description: "Моё" });
  // Both are put together when it is saved.
  expect(baseline.description).toBe("");
  expect(rebaseEdit(mine({ name: "Очаг" }), newest).now).toEqual({ ...newest, name: "Очаг" });
});

test("a bot that is no administrator any more stays in the stream", () => {
  const bots = [
    { id: "a", name: "A", role: "USER" as const },
    { id: "c", name: "C", role: "ADMIN" as const },
  ];
  const roles = withAdminDigitalUsers(bots, [{ id: "b", name: "B" }]).map(({ id, role }) => `${id} ${role}`);
  expect(roles).toEqual(["a USER", "c USER", "b ADMIN"]);
});
