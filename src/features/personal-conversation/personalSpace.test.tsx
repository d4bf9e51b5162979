import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { createRoot, type Root } from "react-dom/client";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { buildChatRoleCapabilities } from "@/entities/chats/roles";
import {
  clearPersonalChatNotifications,
  createPersonalChat,
  deletePersonalThread,
  fetchPersonalChat,
  getPersonalNotificationMode,
  listPersonalChats,
  setPersonalChatNotifications,
  setPersonalNotificationMode,
} from "@/entities/personal-chats/api";
import { personalChatsCache } from "@/entities/personal-chats/cache";
import {
  useArePersonalChatsCounted,
  usePersonalChats,
  usePersonalUnreadTotal,
} from "@/entities/personal-chats/queries";
import { setCurrentContour } from "@/shared/config/contours";
import { serveTests } from "@/shared/lib/testService";
import { changePersonalGroup, mergeGroupRoster } from "./changePersonalGroup";
import { applyPersonalEvent } from "./usePersonalUserRealtime";

const { control, place, signIn } = serveTests({ kind: "registry" });
let client: QueryClient;
let root: Root;
let shown: ReturnType<typeof useSpace>;

const useSpace = () => ({ ...usePersonalChats(), unread: usePersonalUnreadTotal() });
function Space() {
  shown = useSpace();
  return null;
}

let areCounted = false;
function Chat() {
  areCounted = useArePersonalChatsCounted();
  return null;
}
const titles = () => shown.chats?.map(({ title }) => title) ?? [];

beforeEach(async () => {
  setCurrentContour("legacy");
  await signIn();
  client = new QueryClient({ defaultOptions: { queries: { retry: false } } });
  root = createRoot(document.createElement("div"));
  root.render(
    <QueryClientProvider client={client}>
      <Space />
    </QueryClientProvider>,
  );
  await vi.waitFor(() => expect(titles()).toContain("Кира"));
});
afterEach(() => {
  root.unmount();
  shown = { ...shown, chats: undefined };
  client.clear();
  setCurrentContour(null);
});

test("the personal space lists its chats, and tells how much is unread", async () => {
  await vi.waitFor(() => expect(shown.unread).toBeGreaterThan(0));
  expect(shown.hasNextPage).toBe(false);
});

test("a chat that opens knows what is unread, though the list can't be loaded again", async () => {
  await control("POST", "/rules", { path: "/global-users-api/chats", status: 500, times: 0 });
  await shown.refetch();
  await vi.waitFor(() => expect(shown.error).not.toBeNull());
  root.render(
    <QueryClientProvider client={client}>
      <Chat />
    </QueryClientProvider>,
  );
  await vi.waitFor(() => expect(areCounted).toBe(true));
});

test("who is taken out of a group is gone, and everybody else stays", async () => {
  const [kira, ilya] = [place("kira").id, place("ilya").id];
  const group = await createPersonalChat({ type: "GROUP_CHAT", title: "Обеды", user_ids: [kira, ilya] });
  personalChatsCache.upsertChat(client, group);
  const { id } = group;
  const seen = group.users.map((user) => user.id);
  const selfId = place("owner").id;
  const wanted = mergeGroupRoster({ currentIds: seen, selfId, removeIds: [kira] });
  await changePersonalGroup(client, id, { selfId, seen, wanted });
  const left = (await fetchPersonalChat(id)).users.map((user) => user.id);
  expect(new Set(left)).toEqual(new Set([selfId, ilya]));
});

test("in a group nobody has a role, and of two who bring others at once neither undoes what the other did", async () => {
  const [owner, kira] = [place("owner").id, place("kira").id];
  const { id } = await createPersonalChat({ type: "GROUP_CHAT", title: "Обеды", user_ids: [kira] });
  const group = await fetchPersonalChat(id);
  expect(buildChatRoleCapabilities(group, owner).hasRoles).toBe(false);
  const seen = group.users.map((user) => user.id);
  const bring = (selfId: string, guest: string) =>
    changePersonalGroup(client, id, { selfId, seen, wanted: [...seen, place(guest).id] });
  await signIn("kira");
  await bring(kira, "ilya");
  await signIn();
  await bring(owner, "admin");
  expect((await fetchPersonalChat(id)).users).toHaveLength(4);
});

test("the service keeps what one wants to hear of, and forgets a chat that is deleted", async () => {
  const { id } = place("kira-chat");
  expect(await setPersonalNotificationMode("MENTIONS")).toBe("MENTIONS");
  expect(await getPersonalNotificationMode()).toBe("MENTIONS");
  expect(await setPersonalChatNotifications(id, "ALL")).toBe("ALL");
  await clearPersonalChatNotifications(id);
  await deletePersonalThread(id);
  await expect(fetchPersonalChat(id)).rejects.toMatchObject({ status: 404 });
});

test("a chat that somebody else deletes takes no other one out of the list", async () => {
  const user_ids = [place("kira").id];
  const groups = Array.from({ length: 50 }, (_, at) =>
    createPersonalChat({ type: "GROUP_CHAT", title: `Группа ${at}`, user_ids }),
  );
  const [{ id = "" } = {}] = await Promise.all(groups);
  await shown.refetch();
  await vi.waitFor(() => expect(shown.hasNextPage).toBe(true));
  await deletePersonalThread(id);
  applyPersonalEvent(client, { event: "thread_removed", payload: { thread_id: id } }, null);
  await shown.fetchNextPage();
  const { threads } = await listPersonalChats({ limit: 100 });
  await vi.waitFor(() => expect(new Set(titles())).toEqual(new Set(threads.map(({ title }) => title))));
});
