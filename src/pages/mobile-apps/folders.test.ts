/*
 * Checks where groupByFolder puts folders among own and shared apps, and which entries
 * folderMenuEntries offers for an app depending on its place. One letter stands for one app, so
 * layouts and results can be written as short strings.
 */
import { expect, test } from "vitest";
import type { AppsLayout } from "@/entities/apps-layout/model";
import type { RailLayoutActions } from "@/entities/apps-layout/useRailLayout";
import type { InstalledAppTile } from "@/features/apps/tiles";
import { folderMenuEntries } from "./folderMenuEntries";
import { groupByFolder } from "./groupByFolder";

/**
 * Just the id is filled in, as grouping reads nothing else of a tile.
 */
const tiles = (ids: string) => [...ids].map((id) => ({ id }) as InstalledAppTile);
const folder = (id: string, apps: string) => ({ type: "stack", id, name: "", apps: [...apps] }) as const;

test("a folder stands where its first app would, once, with all its apps", () => {
  // Folder mixed holds the shared y and the own b. Own a stands alone, b brings in the folder as
  // yb, c stands alone. Among the shared, x brings in xz, y is skipped because its folder is
  // already placed, and z likewise.
  const layout: AppsLayout = [folder("mixed", "yb"), folder("shared", "xz")];
  const shown = (items: ReturnType<typeof groupByFolder>["mine"]) =>
    items.map((item) => ("folder" in item ? item.tiles.map(({ id }) => id).join("") : item.id));
  const { mine, shared } = groupByFolder({ mine: tiles("abc"), shared: tiles("xyz") }, layout);
  expect(shown(mine)).toEqual(["a", "yb", "c"]);
  expect(shown(shared)).toEqual(["xz"]);
});

test.each<[string, AppsLayout, string[]]>([
  ["the only app", [{ type: "app", id: "a" }], []],
  ["an app in a folder", [folder("s", "ab"), { type: "app", id: "c" }], ["Вынуть из «Новая папка»"]],
  [
    "an app beside folders and others",
    [folder("s", "bc"), { type: "app", id: "a" }, { type: "app", id: "d" }],
    ["В папку", "Новая папка с"],
  ],
])("%s is offered only what is possible", (_, layout, labels) => {
  // The actions can be an empty object because no entry is selected here, and every id serves as
  // its own name.
  const entries = folderMenuEntries("a", layout, (id) => id, {} as RailLayoutActions);
  expect(entries.map((entry) => "label" in entry && entry.label)).toEqual(labels);
});
