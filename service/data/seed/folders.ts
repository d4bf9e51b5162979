/*
 * Gives the owner four folders and pins two items inside one of them. Items are resolved from seed
 * keys, so the chats, streams and bridges behind them must exist by then; an unknown key throws.
 */
import type { Folder } from "../records.ts";
import { DAY, HOUR, type Seeding } from "./seeding.ts";

export function seedFolders(seeding: Seeding): void {
  const { now, world } = seeding;
  const owner = seeding.person("owner");
  const item = (key: string) => {
    const known = world.keys.get(key);
    if (!known) throw new Error(`Nothing is called ${key}`);
    if (known.type === "stream") return { itemType: "STREAM", itemId: known.id };
    if (known.type === "bridge") return { itemType: "BRIDGE", itemId: known.id };
    // A thread that belongs to a bridge is listed together with the bridge's id, not under its own
    // type.
    const { outside, type } = world.threads.get(known.id) ?? {};
    return outside
      ? { itemType: "BRIDGE_THREAD", itemId: known.id, bridgeId: outside.bridgeId }
      : { itemType: type ?? "", itemId: known.id };
  };
  let position = 0;
  const folder = (key: string, name: string, keys: string[], kind: Folder["kind"] = "USER"): Folder => {
    const id = seeding.id(`folder ${key}`);
    world.keys.set(key, { type: "folder", id, path: `/folders/${id}` });
    const times = { createdAt: now - 50 * DAY, updatedAt: now - 5 * DAY };
    return { id, kind, name, position: position++, ...times, items: keys.map(item) };
  };
  const folders = [
    folder("all-items", "Все", [], "ALL"),
    folder("work-folder", "Работа", ["dev", "team", "kira-chat", "system", "messenger", "messenger-1"]),
    folder("mail-folder", "Почта", ["mail-1", "mail-2", "mail-3", "mail-5"]),
    folder("later-folder", "На потом", []),
  ];
  world.folders.set(owner, folders);
  // Index 1 is the work folder, so the order of the array matters.
  const work = folders[1];
  if (!work) return;
  // Extends the list that settleRows made; without that list nothing is pinned.
  world.pins.get(owner)?.push(
    ...["dev", "team"].map((key, position) => ({
      ...item(key),
      folderId: work.id,
      at: now - (position + 1) * HOUR,
      position,
    })),
  );
}
