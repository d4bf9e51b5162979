import { dehydrate, QueryClient } from "@tanstack/react-query";
import { expect, test, vi } from "vitest";
import { stringifyClient } from "./stringifyClient";

function clientWith(...data: unknown[]) {
  const client = new QueryClient();
  for (const [index, value] of data.entries()) client.setQueryData(["kind", { index }], value);
  return { buster: "b", timestamp: 0, clientState: dehydrate(client) };
}

const odd = [
  undefined,
  null,
  Number.NaN,
  'a "word"\n',
  new Date(0),
  [],
  {},
  [[undefined]],
  { 'no"': undefined },
];
const rows = Array.from({ length: 300 }, (_, id) => ({ id, name: `Чат ${id}`, pins: undefined }));

test("the cache is written as plain JSON would write it, whatever it holds", () => {
  const long = [...odd, ...rows];
  const client = clientWith(...odd, odd, long, { long, odd, ...odd }, { pages: [long] });
  expect(stringifyClient(client)).toBe(JSON.stringify(client));
});

test("of a long list only the row that changed is written anew", () => {
  stringifyClient(clientWith({ chats: rows }));
  const changed = { id: 7, name: "Другой" };
  const next = clientWith({ chats: rows.map((row) => (row.id === changed.id ? changed : row)) });
  const plain = JSON.stringify(next);
  const { results } = vi.spyOn(JSON, "stringify").mock;
  const text = stringifyClient(next);
  expect(results.filter(({ value }) => value?.includes("Чат"))).toEqual([]);
  expect(text).toBe(plain);
});
