import {
  createFolder,
  deleteFolder,
  folderOf,
  foldersOf,
  type ItemRef,
  moveFolder,
  movePin,
  pinItem,
  renameFolder,
  setFolderItem,
  unpinItem,
} from "../data/changes/folders.ts";
import { folderView } from "../data/views/folders.ts";
import { type Call, NO_CONTENT, Refusal, type Route, route } from "../server/route.ts";
import { idOf, nameOf, textOf } from "./input.ts";

const ITEM_TYPES = ["STREAM", "GROUP_CHAT", "PERSONAL_CHAT", "SYSTEM_CHAT", "BRIDGE", "BRIDGE_THREAD"];

function itemOf({ body }: Call): ItemRef {
  const itemId = idOf(body.item_id);
  const itemType = textOf(body.item_type) ?? "";
  if (!itemId || !ITEM_TYPES.includes(itemType)) throw new Refusal(400, "INVALID_ITEM");
  const bridgeId = idOf(body.bridge_id);
  return { itemType, itemId, ...(bridgeId ? { bridgeId } : {}) };
}

const ownFolder = ({ world, userId, params }: Call) => folderOf(world, userId, idOf(params.folder) ?? "");
const placeOf = ({ body }: Call) => idOf(body.folder_id);

function change(call: Call): unknown {
  const { world, userId, body } = call;
  const folder = ownFolder(call);
  if (typeof body.position === "number") {
    return { folders: moveFolder(world, userId, folder, body.position) };
  }
  renameFolder(world, userId, folder, nameOf(call));
  return { folder: folderView(world, userId, folder) };
}

const setItem = (isIn: boolean) => (call: Call) => {
  const item = itemOf(call);
  const folder = ownFolder(call);
  setFolderItem(call.world, call.userId, folder, item, isIn);
  return isIn ? folderView(call.world, call.userId, folder) : NO_CONTENT;
};

export const folderRoutes: Route[] = [
  route("GET", "/folders", ({ world, userId }) => ({
    folders: foldersOf(world, userId).map((folder) => folderView(world, userId, folder)),
  })),
  route("POST", "/folders", (call) => {
    const folder = createFolder(call.world, call.userId, nameOf(call));
    return { folder: folderView(call.world, call.userId, folder) };
  }),
  route("PATCH", "/folders/:folder", change),
  route("DELETE", "/folders/:folder", (call) => {
    deleteFolder(call.world, call.userId, ownFolder(call));
    return NO_CONTENT;
  }),
  route("POST", "/folders/:folder/items", setItem(true)),
  route("DELETE", "/folders/:folder/items", setItem(false)),
  route("POST", "/pins", (call) => {
    const pin = pinItem(call.world, call.userId, itemOf(call), placeOf(call));
    return { pin: { pinned_at: pin.at, pin_position: pin.position } };
  }),
  route("PATCH", "/pins", (call) =>
    movePin(call.world, call.userId, itemOf(call), placeOf(call), Number(call.body.position) || 0),
  ),
  route("DELETE", "/pins", (call) => {
    unpinItem(call.world, call.userId, itemOf(call), placeOf(call));
    return NO_CONTENT;
  }),
];
