/*
 * Checks that a guest who searches for a thread by its title gets a stream id with the hit. The
 * world is built with a fixed seed and clock, and the expected id is that of the "design" stream.
 */
import { expect, test } from "vitest";
import { createWorld } from "./createWorld.ts";
import { searchAll } from "./search.ts";
import { createClock } from "./systemClock.ts";

test("a guest's hit names a stream, without which it would open as a personal chat", () => {
  const connect = () => ({ tell() {}, announce() {}, revoke() {}, isConnected: () => true });
  const clock = createClock(Date.UTC(2026, 4, 12, 12));
  const world = createWorld({ kind: "fixed", seed: 1, clock, connect, mediaUrl: null, webDomain: "" });
  const id = (key: string) => world.keys.get(key)?.id ?? "";
  const title = world.threads.get(id("guestroom"))?.title ?? "";

  // The last argument skips nothing for any type, and fields not listed in the expectation are not
  // compared.
  expect(searchAll(world, id("guest"), title, ["threads"], null, 10, () => 0)).toMatchObject({
    threads: { items: [{ id: id("guestroom"), stream_id: id("design") }] },
  });
});
