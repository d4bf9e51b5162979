import { EventEmitter } from "node:events";
import type { BrowserWindow, Menu, MenuItemConstructorOptions, NativeImage, Tray } from "electron";
import { expect, test, vi } from "vitest";
import { createBadgeController } from "./badgeController.ts";
import { createTray } from "./tray.ts";

function openTaskbar(platform: NodeJS.Platform) {
  const seen: unknown[] = [];
  const state = { isVisible: false };
  const window = {
    isDestroyed: () => false,
    isVisible: () => state.isVisible,
    isFocused: () => state.isVisible,
    setOverlayIcon: (overlay: unknown, text: string) => seen.push([overlay, text]),
    flashFrame: () => seen.push("flash"),
  };
  const badge = createBadgeController({
    platform,
    dock: { setBadge: (text) => seen.push(text) },
    getWindow: () => window as unknown as BrowserWindow,
    loadOverlay: (file) => file as unknown as NativeImage,
    onChange: (count) => seen.push(count),
    log: () => {},
  });
  return { badge, seen, state };
}

test("Windows draws the count on the taskbar, and calls only for the first message", () => {
  const { badge, seen, state } = openTaskbar("win32");
  for (const count of [2, 2.7, 21, "4", 0, Number.NaN]) badge.set(count);
  state.isVisible = true;
  badge.set(1);
  expect(seen).toEqual([
    ["2.png", "2 непрочитанных"],
    "flash",
    2,
    ["9plus.png", "21 непрочитанное"],
    21,
    [null, ""],
    0,
    ["1.png", "1 непрочитанное"],
    1,
  ]);
});

test("macOS shows the whole number in the dock", () => {
  const { badge, seen } = openTaskbar("darwin");
  for (const count of [111, -5]) badge.set(count);
  expect(seen).toEqual(["111", 111, "", 0]);
});

test("the tray tells what is unread, and offers an update once it can be installed", () => {
  const menus: MenuItemConstructorOptions[][] = [];
  const texts: string[] = [];
  class FakeTray extends EventEmitter {
    setToolTip = (text: string) => texts.push(text);
    setTitle = (text: string) => texts.push(text);
    setContextMenu() {}
  }
  const buildFromTemplate = (items: MenuItemConstructorOptions[]) => menus.push(items);
  const onToggleLogin = vi.fn();
  const tray = createTray({
    platform: "darwin",
    icon: { setTemplateImage() {} } as unknown as NativeImage,
    initial: { unread: 0, openAtLogin: false, updateVersion: null },
    Tray: FakeTray as unknown as typeof Tray,
    Menu: { buildFromTemplate } as unknown as typeof Menu,
    onOpen() {},
    onInstallUpdate() {},
    onQuit() {},
    onToggleLogin,
  });
  tray.update({ unread: 12 });
  tray.update({ unread: 12 });
  tray.update({ unread: 0, updateVersion: "2.0.0" });
  tray.update({ updateVersion: "" });
  expect(texts).toEqual(["Quillo", "", "Quillo · 12 непрочитанных", " 12", "Quillo", "", "Quillo", ""]);
  expect(menus.map((menu) => menu[1]?.label)).toEqual([
    undefined,
    undefined,
    "Перезапустить и обновить до 2.0.0",
    "Перезапустить и обновить",
  ]);
  expect(menus[0]?.map(({ type, label }) => (type === "separator" ? "—" : label))).toEqual([
    "Открыть Quillo",
    "—",
    "Запускать при входе",
    "—",
    "Выйти",
  ]);
});
