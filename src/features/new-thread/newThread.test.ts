// @vitest-environment jsdom
import { QueryClient } from "@tanstack/react-query";
import { expect, test, vi } from "vitest";
import { provideTestToken } from "@/shared/lib/session/provideTestToken";
import { createStreamThread } from "./createStreamThread";

const FULL = {
  title: "План",
  statusId: "4",
  responsibleId: "u1",
  participantIds: ["u2", "u3"],
  deadline: 5000,
};
const BARE = { title: "План", statusId: null, responsibleId: null, participantIds: [], deadline: null };

test.each([
  ["that takes everybody at once is told of the deadline", { users: [] }, FULL, { deadline: 5000 }],
  [
    "that takes nobody at once is told of all, the creator too",
    {},
    FULL,
    { responsible_user_id: "u1", user_ids: ["me", "u2", "u3"], deadline: 5000 },
  ],
  ["is not asked twice for a bare chat", {}, BARE, undefined],
])("a service %s", async (_, echo, thread, expected) => {
  provideTestToken();
  const patches: unknown[] = [];
  vi.stubGlobal("fetch", async (_url: string, { method, body }: RequestInit) => {
    if (method !== "POST" && method !== "PATCH") return Response.json({ data: { threads: [] } });
    if (method === "POST") return Response.json({ data: { id: "T1", ...echo } });
    patches.push(JSON.parse(String(body)));
    // The chat is there all the same.
    return Response.json({ error_code: "USER_NOT_IN_STREAM" }, { status: 400 });
  });
  const stream = { teamId: "t", streamId: "s" };
  expect(await createStreamThread(new QueryClient(), stream, "me", thread)).toBe("t1");
  expect(patches).toEqual(expected ? [expected] : []);
});
