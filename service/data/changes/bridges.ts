import { Refusal } from "../../server/route.ts";
import { newId, newPlaceId } from "../ids.ts";
import { newThread } from "../newThread.ts";
import type { AuthorRef, BotRole, Bridge, BridgeDialog, StreamRole, Thread } from "../records.ts";
import { accessDenied, memberRole } from "../rights.ts";
import { announceThread } from "../topics.ts";
import { outboxOf } from "../views/bridges.ts";
import type { World } from "../world.ts";
import { tellBridge } from "./bridgeEvents.ts";

/** Without people but those named, and without dialogs. */
export function openBridge(
  { bridges }: World,
  given: Pick<
    Bridge,
    "id" | "name" | "description" | "avatarUrl" | "installationId" | "ownerId" | "userIds"
  > &
    Partial<Bridge>,
): Bridge {
  const bridge: Bridge = {
    isBuilder: false,
    capabilities: [],
    bots: [],
    adminIds: [],
    mutedUntil: new Map(),
    dialogs: new Map(),
    callSettings: { recording: false, videoRecording: false, transcription: false, model: null },
    ...given,
  };
  bridges.set(bridge.id, bridge);
  return bridge;
}

export function createBridge(world: World, given: Parameters<typeof openBridge>[1]): Bridge {
  const bridge = openBridge(world, given);
  tellRole(world, bridge, bridge.ownerId);
  return bridge;
}

export interface BridgeMember {
  id: string;
  role: StreamRole;
}

function requireManager(bridge: Bridge, userId: string): void {
  const role = memberRole(bridge, userId);
  if (role !== "OWNER" && role !== "ADMIN") throw accessDenied();
}

const tellRole = (world: World, bridge: Bridge, userId: string) =>
  world.publisher.tell(userId, "team:user", "bridge_membership_changed", {
    bridge_id: bridge.id,
    role: memberRole(bridge, userId),
  });

/** Puts the people who are in now into all dialogs, and tells those for whom something has changed. */
function settleMembers(world: World, bridge: Bridge, change: () => void): void {
  const roles = () => new Map(bridge.userIds.map((id) => [id, memberRole(bridge, id)]));
  const before = roles();
  change();
  const after = roles();
  for (const { thread } of bridge.dialogs.values()) thread.userIds = bridge.userIds;
  for (const id of new Set([...before.keys(), ...after.keys()])) {
    if (before.get(id) === after.get(id)) continue;
    tellRole(world, bridge, id);
    if (!after.has(id)) world.publisher.revoke(id, `team:bridges:${bridge.id}`, "access_revoked");
  }
}

/** Brings people and bots in, or gives them another role, which only the owner may do. */
export function addBridgeMembers(
  world: World,
  bridge: Bridge,
  by: string,
  users: readonly BridgeMember[],
  bots: readonly BotRole[],
): void {
  requireManager(bridge, by);
  if (users.length + bots.length === 0) throw new Refusal(400, "NOTHING_TO_UPDATE");
  if (users.some(({ id }) => !world.people.has(id))) throw new Refusal(400, "USER_NOT_FOUND");
  if (bots.some(({ id }) => !world.bots.has(id))) throw new Refusal(400, "UNKNOWN_DIGITAL_USERS");
  if (users.some(({ id }) => id === bridge.ownerId)) throw new Refusal(400, "OWNER_IMMUTABLE");
  const gives = users.some(({ id, role }) => role !== "USER" || bridge.adminIds.includes(id));
  if (gives && bridge.ownerId !== by) throw new Refusal(400, "MEMBER_ROLE_FORBIDDEN");
  settleMembers(world, bridge, () => {
    const ids = users.map(({ id }) => id);
    bridge.userIds = [...new Set([...bridge.userIds, ...ids])];
    const admins = users.filter(({ role }) => role === "ADMIN").map(({ id }) => id);
    bridge.adminIds = [...bridge.adminIds.filter((id) => !ids.includes(id)), ...admins];
    bridge.bots = [...bridge.bots.filter(({ id }) => !bots.some((bot) => bot.id === id)), ...bots];
  });
}

export function removeBridgeUser(world: World, bridge: Bridge, by: string, userId: string): void {
  if (!bridge.userIds.includes(userId)) throw new Refusal(404, "MEMBER_NOT_FOUND");
  if (userId === bridge.ownerId) throw new Refusal(400, "OWNER_IMMUTABLE");
  if (userId !== by) {
    requireManager(bridge, by);
    if (bridge.adminIds.includes(userId) && bridge.ownerId !== by) {
      throw new Refusal(400, "MEMBER_ROLE_FORBIDDEN");
    }
  }
  settleMembers(world, bridge, () => {
    bridge.userIds = bridge.userIds.filter((id) => id !== userId);
    bridge.adminIds = bridge.adminIds.filter((id) => id !== userId);
  });
}

export function removeBridgeBot(bridge: Bridge, by: string, botId: string): void {
  requireManager(bridge, by);
  if (!bridge.bots.some(({ id }) => id === botId)) throw new Refusal(404, "MEMBER_NOT_FOUND");
  bridge.bots = bridge.bots.filter(({ id }) => id !== botId);
}

export interface BridgeChange {
  name?: string;
  description?: string;
  avatarUrl?: string | null;
  callSettings: Partial<Bridge["callSettings"]>;
  /** Whole lists, in which the owner never stands. */
  adminIds?: string[];
  userIds?: string[];
}

export function changeBridge(world: World, bridge: Bridge, by: string, change: BridgeChange): void {
  requireManager(bridge, by);
  const { adminIds, userIds, callSettings, ...rest } = change;
  if (rest.name !== undefined) bridge.name = rest.name;
  if (rest.description !== undefined) bridge.description = rest.description;
  if (rest.avatarUrl !== undefined) bridge.avatarUrl = rest.avatarUrl;
  Object.assign(bridge.callSettings, callSettings);
  if (!adminIds && !userIds) return;
  const admins = (adminIds ?? bridge.adminIds).filter((id) => id !== bridge.ownerId);
  const users = userIds ?? bridge.userIds.filter((id) => !bridge.adminIds.includes(id));
  if ([...admins, ...users].some((id) => !world.people.has(id))) throw new Refusal(400, "INVALID_USER_IDS");
  settleMembers(world, bridge, () => {
    bridge.adminIds = admins;
    bridge.userIds = [...new Set([bridge.ownerId, ...admins, ...users])];
  });
}

export function deleteBridge(world: World, bridge: Bridge, by: string): void {
  requireManager(bridge, by);
  for (const { thread } of bridge.dialogs.values()) dropThread(world, thread);
  world.bridges.delete(bridge.id);
  for (const id of bridge.userIds) {
    const payload = { bridge_id: bridge.id, role: null };
    world.publisher.tell(id, "team:user", "bridge_membership_changed", payload);
  }
}

export function muteBridge(world: World, bridge: Bridge, userId: string, until: number | null): void {
  if (until === null) bridge.mutedUntil.delete(userId);
  else bridge.mutedUntil.set(userId, until);
  const payload = { bridge_id: bridge.id, muted_until_date: until };
  world.publisher.tell(userId, "team:user", "notifications_updated", payload);
}

// --- dialogs ---

function dropThread(world: World, thread: Thread): void {
  world.threads.delete(thread.id);
  for (const relation of world.relations.values()) {
    if (relation.sides.some(({ threadId }) => threadId === thread.id)) world.relations.delete(relation.id);
  }
}

/** A new dialog with nothing said in it. */
export function openDialog(
  world: World,
  bridge: Bridge,
  title: string,
  given: Partial<Pick<BridgeDialog, "id" | "icon" | "customData" | "link">> & { threadId?: string } = {},
): BridgeDialog {
  const { threadId = newPlaceId(world), ...rest } = given;
  const id = rest.id ?? newId();
  const thread = newThread({
    id: threadId,
    type: "BRIDGE_DIALOG",
    title,
    createdAt: world.clock.now(),
    createdBy: bridge.ownerId,
    userIds: bridge.userIds,
    outside: { bridgeId: bridge.id, dialogId: id },
  });
  const dialog: BridgeDialog = {
    thread,
    link: bridge.isBuilder ? "none" : "possible",
    icon: null,
    customData: {},
    ...rest,
    id,
    peerRead: 0,
    stopThinking: null,
    call: null,
    failsNext: false,
  };
  world.threads.set(threadId, thread);
  bridge.dialogs.set(id, dialog);
  return dialog;
}

export function createDialog(world: World, bridge: Bridge, title: string): BridgeDialog {
  const dialog = openDialog(world, bridge, title);
  tellBridge(world, dialog.thread, "thread_created", { title });
  return dialog;
}

export function deleteDialog(world: World, bridge: Bridge, dialog: BridgeDialog): void {
  dialog.stopThinking?.();
  bridge.dialogs.delete(dialog.id);
  dropThread(world, dialog.thread);
  tellBridge(world, dialog.thread, "thread_removed");
}

/** From now on the dialog can be opened as a thread; returns whether that is new. */
export function linkDialog(dialog: BridgeDialog): boolean {
  const isNew = dialog.link !== "linked";
  dialog.link = "linked";
  return isNew;
}

/** The app shows what it is doing; ends with its answer, when somebody stops it, or by itself. */
export function think(world: World, dialog: BridgeDialog, text: string): void {
  dialog.stopThinking ??= () => {};
  tellBridge(world, dialog.thread, "bridge_thinking_started", { text });
}

export function endThinking(world: World, dialog: BridgeDialog, reason: string | null): boolean {
  const { stopThinking } = dialog;
  if (!stopThinking) return false;
  dialog.stopThinking = null;
  stopThinking();
  tellBridge(world, dialog.thread, "bridge_thinking_stopped", { reason });
  return true;
}

/** Somebody outside has read everything. */
export function peerReads(world: World, dialog: BridgeDialog): void {
  const { thread } = dialog;
  const newest = thread.log.newest();
  if (!newest || newest.sequence <= dialog.peerRead) return;
  dialog.peerRead = newest.sequence;
  tellBridge(world, thread, "bridge_peer_read", { message_id: newest.id, read_at: world.clock.now() });
  for (const id of thread.userIds) {
    const payload = { thread_id: thread.id, read_outbox_max_id: outboxOf(world, dialog, id) };
    announceThread(world, thread, "read_outbox_updated", payload, (listener) => listener === id);
  }
}

export function peerTypes(world: World, { thread }: BridgeDialog, isTyping: boolean): void {
  tellBridge(world, thread, isTyping ? "thread_typing_started" : "thread_typing_stopped");
}

/** The person outside with whom the dialog is. */
export const peerAuthor = ({ thread, id }: BridgeDialog): AuthorRef => ({
  kind: "bridge_user",
  id: `outside-${id}`,
  name: thread.title ?? "",
  bridgeId: thread.outside?.bridgeId,
});

/** A line outside rings for a while, or somebody has taken the call. */
export function setOutsideCall(world: World, dialog: BridgeDialog, call: BridgeDialog["call"]): void {
  dialog.call = call;
  world.publisher.announce("team:sip", "sip_call_state", callView(dialog), (id) =>
    dialog.thread.userIds.includes(id),
  );
}

export const callView = ({ call, id, link, thread }: BridgeDialog) => ({
  bridge_id: thread.outside?.bridgeId,
  thread_id: id,
  state: call ?? "ended",
  linked_thread_id: link === "linked" ? thread.id : null,
});
