// @vitest-environment jsdom
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { setCurrentContour } from "@/shared/config/contours";
import { serveTests } from "@/shared/lib/testService";
import { createShareLink, requestAssistGrants, type ShareTarget } from "./api";

const TEAM = "1";
const { place, signIn } = serveTests({ kind: "registry" });
beforeAll(() => setCurrentContour("legacy"));
afterAll(() => setCurrentContour(null));
beforeEach(() => signIn());

test.each<[ShareTarget["kind"], string]>([
  ["GROUP_CHAT", "team"],
  ["STREAM_THREAD", "related"],
])("an app is shared into a %s", async (kind, key) => {
  const { id, stream_id: streamId } = place(key);
  const link = await createShareLink(TEAM, place("assistant").id, { kind, id, streamId });
  expect(link.target).toMatchObject({ kind, id });
});

test("an assistant may read the chat in which it helps to write", async () => {
  const thread = { threadId: place("team").id, streamId: null, bridgeId: null };
  const grants = await requestAssistGrants(TEAM, place("helper").id, thread);
  expect(grants).toEqual({ kind: "done", granted: [thread], mainDeniedReason: null });
});
