import { act } from "react";
import { expect, test, vi } from "vitest";
import { normalizeThreadDetails } from "@/entities/threads/records";
import { useViewerStore } from "@/entities/users/viewerStore";
import { SampleThread } from "@/features/conversation/sampleThread";
import { configureWithTeamToken } from "@/shared/lib/session/withTeamToken";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { inviteeGroups } from "./AddMembersButton";
import { streamAudience } from "./useChatInviteAudience";
import { useChatRoles } from "./useChatRoles";

const STREAM = { userIds: new Set(["1", "2", "3"]), digitalUserIds: new Set(["7"]) };
const people = [1, 2, 3, 4].map((id) => ({ id, name: `Человек ${id}` }));
const apps = ["7", "8"].map((id) => ({ id, name: `Бот ${id}`, appId: `app-${id}`, avatarUrl: null }));

const token = async () => "token";

test.each([
  ["a member of the stream", STREAM, false, { people: "2 3", guests: "", apps: "7" }],
  ["its administrator", STREAM, true, { people: "2 3", guests: "4", apps: "7 8" }],
  ["anybody before the stream has loaded", undefined, true, { people: "", guests: "", apps: "" }],
])("into a chat of a stream may be asked by %s", (_, members, isAdmin, expected) => {
  const audience = streamAudience(members, isAdmin);
  const groups = inviteeGroups({ people, members: [{ id: "1", name: "" }], apps, appsInChat: [], audience });
  expect(
    Object.fromEntries(groups.map(({ key, items }) => [key, items.map(({ id }) => id).join(" ")])),
  ).toEqual(expected);
});

let leave = async () => {};
function Leaver() {
  leave = useChatRoles().leaveChat;
  return null;
}

test("who leaves a group names those who stay, and reads why he may not", async () => {
  const sent: unknown[] = [];
  vi.stubGlobal("fetch", async (_url: string, { body }: RequestInit = {}) => {
    if (typeof body !== "string") return new Promise(() => {});
    sent.push(JSON.parse(body));
    return Response.json({ error_code: "OWNER_CANNOT_LEAVE" }, { status: 400 });
  });
  vi.spyOn(console, "error").mockReturnValue();
  configureWithTeamToken({ fetchTeamToken: token, fetchTeamTokenFresh: token, invalidateTeamToken() {} });
  useViewerStore.setState({ viewer: { id: "2", name: "Глеб", auth_methods: [] } });
  const group = { id: 5, type: "GROUP_CHAT", owner_id: 2, users: people };
  await showOnTestPage(
    <SampleThread data={{ details: normalizeThreadDetails(group, 5), resource: "chat" }}>
      <Leaver />
    </SampleThread>,
  );
  await act(() => expect(leave()).rejects.toThrow("сначала передайте владение"));
  expect(sent).toEqual([{ user_ids: [1, 3, 4] }]);
  useViewerStore.setState({ viewer: null });
});
