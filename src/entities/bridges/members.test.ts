// @vitest-environment jsdom
import { afterAll, beforeAll, expect, test } from "vitest";
import { setCurrentContour } from "@/shared/config/contours";
import { serveTests } from "@/shared/lib/testService";
import { addBridgeMembers, getBridge, patchBridge, removeBridgeUser } from "./api";

const TEAM = "1";
const { place, signIn } = serveTests({ kind: "registry" });
// The contour is set once for the whole run and outlives the test, so afterAll puts it back to
// null.
beforeAll(() => setCurrentContour("legacy"));
afterAll(() => setCurrentContour(null));

test("a colleague is added to a bridge, and made its admin", async () => {
  await signIn();
  const { id: bridgeId, users = [] } = await getBridge(TEAM, place("messenger").id);
  // Only the first member with role USER is taken; with none, id is undefined and the next line
  // stops the test.
  const [id] = users.flatMap((user) => (user.role === "USER" ? [user.id] : []));
  if (!id) throw new Error("Nobody to add");
  // The id comes from the bridge's own members, so it must be taken out before adding it can prove
  // anything.
  await removeBridgeUser(TEAM, bridgeId, id);
  const added = await addBridgeMembers(TEAM, bridgeId, { users: [{ id }] });
  expect(added.users).toContainEqual({ id, role: "USER" });
  const changed = await patchBridge(TEAM, bridgeId, { members: { adminIds: [id], userIds: [] } });
  expect(changed.users).toContainEqual({ id, role: "ADMIN" });
});
