import { type PinOrder, parsePinsReordered } from "@/entities/team-overview/pins";
import { pinPosition } from "@/entities/team-overview/records";
import { requestTeamData } from "@/shared/lib/session/requestTeam";
import { asRecord, asText, parseList, type WireRecord } from "@/shared/lib/wire/fields";
import { number, type Parsed, record } from "@/shared/lib/wire/record";
import {
  type FolderItemRef,
  parseFolderPosition,
  parseTeamFolders,
  type SidebarFolder,
  sortFoldersByPosition,
} from "./records";

type Method = "GET" | "POST" | "PATCH" | "DELETE";

/** The answer's `data`. */
async function request(
  teamId: string,
  method: Method,
  path: string,
  body?: object,
  signal?: AbortSignal,
): Promise<WireRecord | null> {
  return asRecord(await requestTeamData(teamId, path, { method, body, signal }));
}

const itemBody = ({ itemType, itemId, bridgeId }: FolderItemRef) => ({
  item_type: itemType,
  item_id: itemId,
  ...(itemType === "BRIDGE_THREAD" && bridgeId && { bridge_id: bridgeId }),
});

/** Without a folder the pin belongs to the list of everything. */
const pinBody = (item: FolderItemRef, folderId?: string | null) => ({
  ...itemBody(item),
  ...(folderId && { folder_id: folderId }),
});

export async function listTeamFolders(teamId: string, signal?: AbortSignal): Promise<SidebarFolder[]> {
  const data = await request(teamId, "GET", "/folders", undefined, signal);
  return sortFoldersByPosition(parseTeamFolders(data?.folders));
}

/** The new folder's id, if the service told it. */
export async function createTeamFolder(
  teamId: string,
  name: string,
  signal?: AbortSignal,
): Promise<string | null> {
  const data = await request(teamId, "POST", "/folders", { name }, signal);
  return asText(asRecord(data?.folder)?.id) || null;
}

export async function renameTeamFolder(teamId: string, folderId: string, name: string, signal?: AbortSignal) {
  await request(teamId, "PATCH", `/folders/${folderId}`, { name }, signal);
}

/** The new places of all folders. */
export async function moveTeamFolder(
  teamId: string,
  folderId: string,
  position: number,
  signal?: AbortSignal,
): Promise<{ folderId: string; position: number }[]> {
  const data = await request(teamId, "PATCH", `/folders/${folderId}`, { position }, signal);
  return parseList(data?.folders, parseFolderPosition);
}

export async function deleteTeamFolder(teamId: string, folderId: string, signal?: AbortSignal) {
  await request(teamId, "DELETE", `/folders/${folderId}`, undefined, signal);
}

export async function addFolderItem(
  teamId: string,
  folderId: string,
  item: FolderItemRef,
  signal?: AbortSignal,
) {
  await request(teamId, "POST", `/folders/${folderId}/items`, itemBody(item), signal);
}

export async function removeFolderItem(
  teamId: string,
  folderId: string,
  item: FolderItemRef,
  signal?: AbortSignal,
) {
  await request(teamId, "DELETE", `/folders/${folderId}/items`, itemBody(item), signal);
}

export async function pinSidebarItem(
  teamId: string,
  item: FolderItemRef,
  folderId?: string | null,
  signal?: AbortSignal,
): Promise<Parsed<typeof parsePin>> {
  const data = await request(teamId, "POST", "/pins", pinBody(item, folderId), signal);
  return parsePin(data?.pin) ?? { pinnedAt: null };
}

const parsePin = record({ pinnedAt: number("pinned_at").orNull, pinPosition });

/** The order of the whole place, or null when the answer doesn't tell it. */
export async function reorderSidebarPin(
  teamId: string,
  item: FolderItemRef,
  position: number,
  folderId?: string | null,
  signal?: AbortSignal,
): Promise<PinOrder | null> {
  const body = { ...pinBody(item, folderId), position };
  return parsePinsReordered(await request(teamId, "PATCH", "/pins", body, signal));
}

export async function unpinSidebarItem(
  teamId: string,
  item: FolderItemRef,
  folderId?: string | null,
  signal?: AbortSignal,
) {
  await request(teamId, "DELETE", "/pins", pinBody(item, folderId), signal);
}
