import { Refusal } from "../../server/route.ts";
import { newId } from "../ids.ts";
import type { Folder, Json, Pin } from "../records.ts";
import { folderInfo } from "../views/folders.ts";
import type { World } from "../world.ts";

export interface ItemRef {
  itemType: string;
  itemId: string;
  bridgeId?: string;
}

/** Everybody has the folder of all items from the beginning. */
export function foldersOf(world: World, userId: string): Folder[] {
  let folders = world.folders.get(userId);
  if (!folders) {
    const at = world.clock.now();
    folders = [
      { id: newId(), kind: "ALL", name: "Все", position: 0, createdAt: at, updatedAt: at, items: [] },
    ];
    world.folders.set(userId, folders);
  }
  return folders;
}

export function folderOf(world: World, userId: string, id: string): Folder {
  const folder = foldersOf(world, userId).find((other) => other.id === id);
  if (!folder) throw new Refusal(404, "FOLDER_NOT_FOUND");
  return folder;
}

const tell = (world: World, userId: string, event: string, payload: Json) =>
  world.publisher.tell(userId, "team:user", event, payload);

export function createFolder(world: World, userId: string, name: string): Folder {
  const folders = foldersOf(world, userId);
  const at = world.clock.now();
  const folder: Folder = {
    id: newId(),
    kind: "USER",
    name,
    position: folders.length,
    createdAt: at,
    updatedAt: at,
    items: [],
  };
  folders.push(folder);
  tell(world, userId, "folder_created", { folder_id: folder.id, ...folderInfo(folder) });
  return folder;
}

export function renameFolder(world: World, userId: string, folder: Folder, name: string): void {
  folder.name = name;
  folder.updatedAt = world.clock.now();
  tell(world, userId, "folder_updated", { folder_id: folder.id, ...folderInfo(folder) });
}

export function moveFolder(world: World, userId: string, folder: Folder, position: number): Json[] {
  const folders = foldersOf(world, userId).filter((other) => other !== folder);
  folders.splice(Math.max(position, 0), 0, folder);
  for (const [index, other] of folders.entries()) other.position = index;
  world.folders.set(userId, folders);
  const order = folders.map((other) => ({ folder_id: other.id, position: other.position }));
  tell(world, userId, "folders_reordered", { folders: order });
  return order;
}

export function deleteFolder(world: World, userId: string, folder: Folder): void {
  if (folder.kind === "ALL") throw new Refusal(400, "FOLDER_NOT_DELETABLE");
  world.folders.set(
    userId,
    foldersOf(world, userId).filter((other) => other !== folder),
  );
  world.pins.set(
    userId,
    pinsOf(world, userId).filter(({ folderId }) => folderId !== folder.id),
  );
  tell(world, userId, "folder_deleted", { folder_id: folder.id });
}

export function setFolderItem(
  world: World,
  userId: string,
  folder: Folder,
  item: ItemRef,
  isIn: boolean,
): void {
  if (folder.kind === "ALL") throw new Refusal(400, "FOLDER_ITEMS_COMPUTED");
  const rest = folder.items.filter(({ itemId }) => itemId !== item.itemId);
  folder.items = isIn ? [...rest, item] : rest;
  folder.updatedAt = world.clock.now();
  if (!isIn) {
    const pins = pinsOf(world, userId);
    world.pins.set(
      userId,
      pins.filter((pin) => pin.folderId !== folder.id || pin.itemId !== item.itemId),
    );
  }
  const change = isIn ? "added" : "removed";
  if (item.itemType === "BRIDGE_THREAD") {
    const payload = { folder_id: folder.id, thread_id: item.itemId, bridge_id: item.bridgeId };
    tell(world, userId, `bridge_thread_folder_item_${change}`, payload);
    return;
  }
  const payload = { folder_id: folder.id, item_id: item.itemId, item_type: item.itemType };
  tell(world, userId, `folder_item_${change}`, payload);
}

function pinsOf(world: World, userId: string): Pin[] {
  const pins = world.pins.get(userId) ?? [];
  world.pins.set(userId, pins);
  return pins;
}

const placePins = (world: World, userId: string, folderId: string | null) =>
  pinsOf(world, userId)
    .filter((pin) => pin.folderId === folderId)
    .sort((a, b) => (a.position ?? 0) - (b.position ?? 0) || a.at - b.at);

const isChat = (itemType: string) => itemType.endsWith("_CHAT");

function tellPin(
  world: World,
  userId: string,
  item: ItemRef,
  folderId: string | null,
  pin: Pin | null,
): void {
  const payload = {
    item_type: item.itemType,
    item_id: item.itemId,
    ...(item.bridgeId ? { bridge_id: item.bridgeId } : {}),
    folder_id: folderId,
    pinned_at: pin?.at ?? null,
    pin_position: pin?.position ?? null,
  };
  const event = item.itemType === "BRIDGE_THREAD" ? "bridge_thread_pin_updated" : "item_pin_updated";
  world.publisher.tell(userId, isChat(item.itemType) ? "chats:user" : "team:user", event, payload);
}

/** Folders hold pins of their own; a new one goes last. */
export function pinItem(world: World, userId: string, item: ItemRef, folderId: string | null): Pin {
  if (folderId) {
    const folder = folderOf(world, userId, folderId);
    const isIn = folder.kind === "ALL" || folder.items.some(({ itemId }) => itemId === item.itemId);
    if (!isIn) throw new Refusal(400, "ITEM_NOT_IN_FOLDER");
  }
  const others = placePins(world, userId, folderId);
  const known = others.find(({ itemId }) => itemId === item.itemId);
  if (known) return known;
  const position = (others.at(-1)?.position ?? -1) + 1;
  const pin: Pin = {
    itemType: item.itemType,
    itemId: item.itemId,
    folderId,
    at: world.clock.now(),
    position,
  };
  pinsOf(world, userId).push(pin);
  tellPin(world, userId, item, folderId, pin);
  return pin;
}

export function unpinItem(world: World, userId: string, item: ItemRef, folderId: string | null): void {
  const pins = pinsOf(world, userId);
  const index = pins.findIndex((pin) => pin.folderId === folderId && pin.itemId === item.itemId);
  if (index < 0) throw new Refusal(400, "ITEM_NOT_PINNED");
  pins.splice(index, 1);
  tellPin(world, userId, item, folderId, null);
}

export function movePin(
  world: World,
  userId: string,
  item: ItemRef,
  folderId: string | null,
  position: number,
): Json {
  const pins = placePins(world, userId, folderId);
  const moved = pins.find(({ itemId }) => itemId === item.itemId);
  if (!moved) throw new Refusal(400, "ITEM_NOT_PINNED");
  const order = pins.filter((pin) => pin !== moved);
  order.splice(Math.max(position, 0), 0, moved);
  for (const [index, pin] of order.entries()) pin.position = index;
  const isBridgeThread = (pin: Pin) => pin.itemType === "BRIDGE_THREAD";
  const view = {
    folder_id: folderId,
    pins: order
      .filter((pin) => !isBridgeThread(pin))
      .map((pin) => ({ item_id: pin.itemId, item_type: pin.itemType, pin_position: pin.position })),
    bridge_thread_pins: order
      .filter(isBridgeThread)
      .map((pin) => ({ item_id: pin.itemId, pin_position: pin.position })),
  };
  const event = isBridgeThread(moved) ? "bridge_thread_pins_reordered" : "pins_reordered";
  world.publisher.tell(userId, isChat(moved.itemType) ? "chats:user" : "team:user", event, view);
  return view;
}
