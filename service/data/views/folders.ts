import type { Folder, Json } from "../records.ts";
import type { World } from "../world.ts";
import { bridgesOf } from "./bridges.ts";
import { chatsOf } from "./overview.ts";

/** What belongs to the folder of everything, which nobody fills by hand. */
function allItems(world: World, userId: string): Folder["items"] {
  const streams = [...world.streams.values()].filter((stream) => stream.userIds.includes(userId));
  return [
    ...streams.map(({ id }) => ({ itemType: "STREAM", itemId: id })),
    ...chatsOf(world, userId).map(({ id, type }) => ({ itemType: type, itemId: id })),
    ...bridgesOf(world, userId).map(({ id }) => ({ itemType: "BRIDGE", itemId: id })),
  ];
}

export function folderView(world: World, userId: string, folder: Folder): Json {
  const items = folder.kind === "ALL" ? allItems(world, userId) : folder.items;
  const place = folder.kind === "ALL" ? null : folder.id;
  const pins = (world.pins.get(userId) ?? []).filter(({ folderId }) => folderId === place);
  const pinnedAt = (itemId: string) => pins.find((pin) => pin.itemId === itemId)?.at ?? null;
  return {
    id: folder.id,
    ...folderInfo(folder),
    items: items
      .filter(({ itemType }) => itemType !== "BRIDGE_THREAD")
      .map(({ itemType, itemId }) => ({ item_type: itemType, item_id: itemId, pinned_at: pinnedAt(itemId) })),
    bridge_threads: items
      .filter(({ itemType }) => itemType === "BRIDGE_THREAD")
      .map(({ itemId, bridgeId }) => ({
        thread_id: itemId,
        bridge_id: bridgeId,
        pinned_at: pinnedAt(itemId),
      })),
  };
}

export const folderInfo = (folder: Folder): Json => ({
  kind: folder.kind,
  name: folder.name,
  position: folder.position,
  created_at: folder.createdAt,
  updated_at: folder.updatedAt,
});
