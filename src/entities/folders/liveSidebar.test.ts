// @vitest-environment jsdom
import { QueryClient } from "@tanstack/react-query";
import { beforeEach, expect, test, vi } from "vitest";
import {
  forgetConversations,
  listIdsWithNews,
  readConversation,
  streamRowId,
  tellConversation,
} from "@/entities/conversations/rows";
import { deleteConversationDraft, saveConversationDraft } from "@/entities/drafts/api";
import { followOverviews, tellOverview } from "@/entities/team-overview/answers";
import { fetchTeamOverview } from "@/entities/team-overview/api";
import { teamOverviewCache } from "@/entities/team-overview/cache";
import { parseUserConversationEvent } from "@/entities/team-overview/conversationState";
import { tellUnreadCounts } from "@/entities/team-overview/counts";
import { readStreamUnreadUpdate, readUnreadCounts } from "@/entities/team-overview/payloads";
import { readPlacePins } from "@/entities/team-overview/pins";
import type { TeamOverviewSnapshot } from "@/entities/team-overview/records";
import { conversationActionPath } from "@/shared/lib/addresses/conversationActionPath";
import { apiRequest } from "@/shared/lib/http/apiRequest";
import { buildAuthHeaders } from "@/shared/lib/http/authHeaders";
import { TeamSocketClient } from "@/shared/lib/realtime/TeamSocketClient";
import { TEAM_SOCKET_PROFILE } from "@/shared/lib/realtime/teamSockets";
import type { TopicEvent } from "@/shared/lib/realtime/topicEvents";
import { serveTests } from "@/shared/lib/testService";
import {
  addFolderItem,
  createTeamFolder,
  deleteTeamFolder,
  listTeamFolders,
  moveTeamFolder,
  pinSidebarItem,
  removeFolderItem,
  renameTeamFolder,
  reorderSidebarPin,
  unpinSidebarItem,
} from "./api";
import { type TeamFolders, teamFoldersCache } from "./cache";
import type { SidebarFolder } from "./records";

const TEAM = { teamId: "default" };

const { place, signIn } = serveTests();
let socket: TeamSocketClient;
let client: QueryClient;
let access: string;

beforeEach(async () => {
  access = await signIn();
  client = new QueryClient();
  followOverviews(client);
  const snapshot = await fetchTeamOverview("default");
  teamOverviewCache.applySnapshot(client, TEAM, () => snapshot);
  client.setQueryData(teamFoldersCache.keys.list("default"), { folders: await listTeamFolders("default") });

  socket = new TeamSocketClient("default", "ws://localhost/client-ws", access, TEAM_SOCKET_PROFILE);
  const joined = ["team:user", "chats:user"].map(
    (topic) =>
      new Promise<void>((resolve) => {
        socket.api.subscribe(topic, (event) => {
          if (event.event === "unread_counts") resolve();
          apply(topic, event);
        });
      }),
  );
  socket.connect();
  await Promise.all(joined);
  return () => {
    socket.disconnect();
    forgetConversations();
  };
});

function apply(topic: string, { event, payload }: TopicEvent): void {
  const state = parseUserConversationEvent(event, payload);
  if (state) teamOverviewCache.patchConversationState(client, TEAM, state, state.patch);
  if (event === "item_pin_updated") teamOverviewCache.events.itemPinUpdated(client, TEAM, payload);
  if (event === "pins_reordered") {
    expect(teamOverviewCache.events.pinsReordered(client, TEAM, payload)).toBe(true);
  }
  const {
    folderCreated,
    folderUpdated,
    folderDeleted,
    folderItemAdded,
    folderItemRemoved,
    foldersReordered,
  } = teamFoldersCache.events;
  const folderEvents: Record<string, typeof folderCreated> = {
    folder_created: folderCreated,
    folder_updated: folderUpdated,
    folder_deleted: folderDeleted,
    folder_item_added: folderItemAdded,
    folder_item_removed: folderItemRemoved,
    folders_reordered: foldersReordered,
  };
  const outcome = folderEvents[event]?.(client, "default", payload);
  if (outcome) expect(outcome).toMatchObject({ applied: true, drift: null });
  const unread = event === "unread_counts" && readUnreadCounts(payload);
  if (unread) tellUnreadCounts(client, TEAM, unread, topic === "chats:user" ? "chats" : "streams");
  const stream = event === "stream_updated" && readStreamUnreadUpdate(payload);
  if (stream) {
    const key = `default:${streamRowId(stream.streamId)}`;
    tellConversation(key, { is: "counted", unread: stream.unread });
  }
}

let freshCount = 0;

/** What the sidebar is drawn from. */
async function compareWithService(): Promise<void> {
  const [snapshot, folders] = [await fetchTeamOverview("default"), await listTeamFolders("default")];
  const place = `fresh ${++freshCount}`;
  tellOverview(place, snapshot);
  const countsIn = (teamId: string) =>
    [
      ...snapshot.streams.flatMap(({ id, unreadThreads = [] }) => [
        { id: streamRowId(id) },
        ...unreadThreads,
      ]),
      ...snapshot.chats,
    ].map(({ id }) => {
      const { unread, mentions, reactions } = readConversation(`${teamId}:${id}`);
      return { id, unread, mentions, reactions };
    });
  expect(countsIn("default")).toEqual(countsIn(place));
  expect(listIdsWithNews("default").sort()).toEqual(listIdsWithNews(place).sort());
  const shown = (snapshot?: TeamOverviewSnapshot) => ({
    states: [...(snapshot?.streams ?? []), ...(snapshot?.chats ?? [])].map(({ id, state }) => [id, state]),
    // Not the numbers: the service may leave a gap where something was unpinned.
    pins: [null, ...folders.map(({ id }) => id)].map((place) =>
      snapshot ? readPlacePins(snapshot, place).map(({ itemId, pinnedAt }) => [itemId, pinnedAt]) : [],
    ),
  });
  const foldersOf = (folders: SidebarFolder[] = []) =>
    folders.map(({ updatedAt: _, items, ...folder }) => ({
      ...folder,
      items: items.map(({ itemType, itemId }) => `${itemType} ${itemId}`).sort(),
    }));
  const cached = client.getQueryData<TeamOverviewSnapshot>(teamOverviewCache.keys.snapshot(TEAM));
  const cachedFolders = client.getQueryData<TeamFolders>(teamFoldersCache.keys.list("default"));
  expect(shown(cached)).toEqual(shown(snapshot));
  expect(foldersOf(cachedFolders?.folders)).toEqual(foldersOf(folders));
}

const idOf = (key: string) => place(key).id;
const group = (key: string) => ({ itemType: "GROUP_CHAT", itemId: idOf(key) }) as const;
const ask = (method: string, url: string) =>
  apiRequest(url, { method, headers: buildAuthHeaders({ token: access }) });

test("what happens elsewhere leaves the sidebar as a new overview would show it", async () => {
  const chat = { kind: "chat", id: idOf("team") } as const;
  const thread = { kind: "thread", id: idOf("dev-1"), streamId: idOf("dev") } as const;
  await saveConversationDraft("default", chat, { text: "Завтра" });
  await ask("PUT", `${conversationActionPath("default", chat)}/archive`);
  await ask("PUT", `${conversationActionPath("default", { kind: "stream", id: idOf("sales") })}/unread_mark`);
  await ask("POST", `${conversationActionPath("default", thread)}/read`);

  for (const key of ["team", "crowd", "plain"]) await pinSidebarItem("default", group(key));
  await reorderSidebarPin("default", group("plain"), 0);
  await unpinSidebarItem("default", group("team"));

  const folderId = await createTeamFolder("default", "Срочное");
  if (!folderId) throw new Error("no folder");
  await addFolderItem("default", folderId, group("team"));
  await addFolderItem("default", folderId, group("crowd"));
  await pinSidebarItem("default", group("crowd"), folderId);
  await removeFolderItem("default", folderId, group("team"));
  await renameTeamFolder("default", folderId, "Важное");
  await moveTeamFolder("default", folderId, 1);
  await deleteTeamFolder("default", idOf("later-folder"));
  await vi.waitFor(compareWithService);

  await deleteConversationDraft("default", chat);
  await ask("DELETE", `${conversationActionPath("default", chat)}/archive`);
  await vi.waitFor(compareWithService);
});
