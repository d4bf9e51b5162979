import { expect, test } from "vitest";
import { findWrongField } from "./fields.ts";

const UUID = "0192b4c6-7a10-7c3e-8f00-1a2b3c4d5e6f";

test.each([
  ["fixed", { status_id: "103" }, "status_id"],
  ["fixed", { status_id: null, deadline: 5, user_ids: [UUID] }, null],
  ["fixed", { custom_fields: [{ field_id: "106", value: "5" }] }, "field_id"],
  ["fixed", { custom_fields: [{ id: 106, name: "Вес", values: [{ id: "2" }] }] }, "values.id"],
  ["fixed", { filter: [{ field_custom_id: 106, operation: "eq", values: ["7", 7] }] }, null],
  ["fixed", { stream_id: 12 }, "stream_id"],
  ["fixed", { ids: [5] }, "ids"],
  ["fixed", { title: 5 }, "title"],
  ["registry", { user_ids: [50012, UUID] }, null],
  ["registry", { user_ids: [50012, "50013"] }, "user_ids"],
  ["registry", { users: [{ id: "50012" }], digital_users: [{ id: UUID }] }, "users.id"],
  ["registry", { migrate_to: { stream_id: 7, status_id: 2 }, filter: { stream_id: "7" } }, "stream_id"],
  ["registry", { relation_channel_threads: [{ channel_id: UUID, thread_id: "79000000412" }] }, null],
] as const)("the kind %s refuses of %j: %s", (kind, body, field) => {
  expect(findWrongField({ kind }, body)).toBe(field);
});

test("a route may take as texts what others take as numbers", () => {
  const find = (status_id: unknown) => findWrongField({ kind: "fixed" }, { status_id }, ["status_id"]);
  expect([find("103"), find(103)]).toEqual([null, "status_id"]);
});
