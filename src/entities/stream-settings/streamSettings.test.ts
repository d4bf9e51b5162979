import { expect, test } from "vitest";
import { parseStream } from "@/entities/streams/records";
import { buildStreamCreateBody, buildStreamPatchBody, streamSettingsChanged } from "./bodies";
import { keepLaterEdits } from "./keepLaterEdits";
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

test("what is changed while a save runs stays, and makes nothing a second time", () => {
  const sent = { ...stored(), name: "Печь", statuses: [...stored().statuses, status("status_1", "Ждёт")] };
  const saved = { ...sent, statuses: [...stored().statuses, status("12", "Ждёт")] };
  expect(streamSettingsChanged(keepLaterEdits(sent, sent, saved), saved)).toBe(false);

  const now = { ...sent, statuses: [status("status_1", "Ждёт ответа"), ...stored().statuses] };
  const kept = keepLaterEdits(now, sent, saved);
  expect(kept.name).toBe("Печь");
  expect(kept.statuses.map(({ id, name }) => [id, name])).toEqual([
    ["12", "Ждёт ответа"],
    ["10", "Новые"],
    ["11", "Done"],
  ]);
});

test("a bot that is no administrator any more stays in the stream", () => {
  const bots = [
    { id: "a", name: "A", role: "USER" as const },
    { id: "c", name: "C", role: "ADMIN" as const },
  ];
  const roles = withAdminDigitalUsers(bots, [{ id: "b", name: "B" }]).map(({ id, role }) => `${id} ${role}`);
  expect(roles).toEqual(["a USER", "c USER", "b ADMIN"]);
});
