/*
 * Builds the menu entries that stand in for dragging: take an app out of its folder, put it into
 * an existing one, or start a new one with another app. What is offered follows from the layout at
 * the time of the call, and the choice is carried out through the given actions. The result is a
 * plain list for the app's menu and may be empty.
 */
import { FolderInput, FolderOpen, FolderOutput, FolderPlus, LayoutGrid } from "lucide-react";
import { type AppsLayout, locateApp, mergeAppsIntoStack } from "@/entities/apps-layout/model";
import type { RailLayoutActions } from "@/entities/apps-layout/useRailLayout";
import type { AppMenuEntry } from "@/features/apps/menuEntries";
import { translate } from "@/shared/lib/i18n/translate";
import { randomId } from "@/shared/lib/randomId";

/**
 * An empty name counts as no name. The default is translated on each call and never stored by this
 * function.
 */
export const folderDisplayName = (name: string) => name || translate("Новая папка");

/** How an app gets into a folder and out of it where nothing can be dragged. Null names aren't offered. */
export function folderMenuEntries(
  appId: string,
  layout: AppsLayout,
  nameOf: (appId: string) => string | null,
  actions: RailLayoutActions,
): AppMenuEntry[] {
  // An app in a folder gets just the way out; to reach another folder it has to be taken out
  // first.
  const own = locateApp(layout, appId)?.stack;
  if (own) {
    const label = translate("Вынуть из «{{name}}»", { name: folderDisplayName(own.name) });
    const onSelect = () => actions.takeOut(appId);
    return [{ kind: "item", id: "folder-take-out", label, Icon: FolderOutput, onSelect }];
  }

  const entries: AppMenuEntry[] = [];
  const folders = layout.filter((item) => item.type === "stack");
  if (folders.length > 0) {
    entries.push({
      kind: "submenu",
      id: "to-folder",
      label: translate("В папку"),
      Icon: FolderInput,
      entries: folders.map(({ id, name }) => ({
        kind: "item",
        id: `to-folder-${id}`,
        label: folderDisplayName(name),
        Icon: FolderOpen,
        onSelect: () => actions.moveToStack(appId, id),
      })),
    });
  }
  // Partners are the apps outside folders, without the app itself and without those that have no
  // name. For app a beside a folder, a and d, only d is left.
  const others = layout.flatMap(({ type, id }) => {
    const name = type === "app" && id !== appId ? nameOf(id) : null;
    return name ? [{ id, name }] : [];
  });
  if (others.length > 0) {
    entries.push({
      kind: "submenu",
      id: "new-folder",
      label: translate("Новая папка с"),
      Icon: FolderPlus,
      entries: others.map(({ id, name }) => ({
        kind: "item",
        id: `new-folder-${id}`,
        label: name,
        Icon: LayoutGrid,
        onSelect: () => {
          // The id is made once, outside the callback, so the callback yields the same folder
          // however often it is run. It merges into the layout it is handed, not the one this menu
          // was built from, which may be outdated by the time of the tap.
          const folderId = randomId("stack");
          actions.change((latest) => mergeAppsIntoStack(latest, appId, id, folderId));
        },
      })),
    });
  }
  return entries;
}
