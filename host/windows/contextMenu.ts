/*
 * Builds the menu for a right click in a page and shows it. The handler turns the click's link
 * into its public form and binds the actions to that click, then the template builder picks
 * entries from what lies under the pointer. The builder touches neither window nor clipboard
 * itself, so its choices can be checked without a real menu.
 */
import {
  type ContextMenuParams,
  clipboard,
  Menu,
  type MenuItemConstructorOptions,
  type WebContents,
} from "electron";
import { DESKTOP_CHANNELS, type SaveImageRequest } from "../../src/shared/lib/desktop/contract.ts";
import { translate } from "../../src/shared/lib/i18n/translate.ts";
import { ORIGIN } from "../place.ts";
import { originHeaderFor } from "../server/upstreams.ts";
import { host } from "../state.ts";
import { isOwnSource, toPublicLink } from "./ownLinks.ts";

const CONTEXT_MENU_LABELS = {
  copyImage: "Копировать изображение",
  saveImage: "Сохранить изображение…",
  copyImageAddress: "Копировать адрес изображения",
  openLink: "Открыть ссылку в браузере",
  copyLink: "Копировать ссылку",
  cut: "Вырезать",
  copy: "Копировать",
  paste: "Вставить",
  selectAll: "Выделить всё",
};
type OwnItem = "copyImage" | "saveImage" | "copyImageAddress" | "openLink" | "copyLink";

type Click = Pick<
  ContextMenuParams,
  "mediaType" | "srcURL" | "linkURL" | "selectionText" | "isEditable" | "editFlags"
>;

export function buildContextMenuTemplate(
  click: Click,
  actions: Record<OwnItem, () => void>,
): MenuItemConstructorOptions[] {
  const own = (id: OwnItem) => ({ id, label: translate(CONTEXT_MENU_LABELS[id]), click: actions[id] });
  // These entries carry a role instead of a click handler: Electron performs the edit on the
  // focused page.
  const edit = (role: "cut" | "copy" | "paste" | "selectAll", enabled = true) => ({
    role,
    label: translate(CONTEXT_MENU_LABELS[role]),
    enabled,
  });
  const separator = { type: "separator" as const };

  // Each inner array becomes a block between separators, so an empty one must never be pushed.
  const groups: MenuItemConstructorOptions[][] = [];
  if (click.mediaType === "image" && click.srcURL) {
    // Pictures of messages have addresses that mean nothing outside of their page, or of this computer.
    const isPublic = /^https?:/i.test(click.srcURL) && !isOwnSource(click.srcURL, ORIGIN);
    groups.push([own("copyImage"), own("saveImage"), ...(isPublic ? [own("copyImageAddress")] : [])]);
  }
  // Only tests whether there is a link. The address that gets opened or copied is the one bound
  // into the actions.
  if (click.linkURL) groups.push([own("openLink"), own("copyLink")]);
  // A field comes first, so selected words in it don't add a second copy entry.
  if (click.isEditable) {
    const { canCut, canCopy, canPaste } = click.editFlags;
    groups.push([edit("cut", canCut), edit("copy", canCopy), edit("paste", canPaste)], [edit("selectAll")]);
  } else if (click.selectionText.trim()) {
    groups.push([edit("copy")]);
  }
  // Index 0 is falsy, so no separator leads the menu. A linked public picture gives 3 entries, a
  // separator and 2 more, 6 in all; no groups give an empty array.
  return groups.flatMap((group, index) => (index ? [separator, ...group] : group));
}

export function attachContextMenu(contents: WebContents, openExternal: (url: string) => void): void {
  contents.on("context-menu", (_event, click) => {
    const { srcURL, x, y } = click;
    // Read at every click, so a changed jurisdiction counts from the next menu on.
    const publicOrigin = originHeaderFor(host.jurisdiction);
    const linkURL = toPublicLink(click.linkURL, { origin: ORIGIN, publicOrigin });
    const template = buildContextMenuTemplate(click, {
      copyImage: () => contents.copyImageAt(x, y),
      // Only the page itself can read it.
      saveImage: () =>
        contents.send(DESKTOP_CHANNELS.saveImage, { url: srcURL, x, y } satisfies SaveImageRequest),
      copyImageAddress: () => clipboard.writeText(srcURL),
      openLink: () => openExternal(linkURL),
      copyLink: () => clipboard.writeText(linkURL),
    });
    // A click on plain page content has no entries, and then neither a menu nor a log line
    // appears.
    if (!template.length) return;
    host.log("context-menu", "open", { items: template.length });
    Menu.buildFromTemplate(template).popup();
  });
}
