// @vitest-environment jsdom
import { afterEach, expect, test, vi } from "vitest";
import {
  getDesktopBridge,
  isDesktopApp,
  sendDesktopNotification,
  setDesktopBadge,
  subscribeDesktopNotificationClick,
} from "./bridge";

afterEach(() => {
  delete window.qloDesktop;
});

const notification = { title: "Анна", body: "Привет", url: null, silent: true };

test("a page in a browser, or with something else under that name, has no desktop host", () => {
  expect(isDesktopApp()).toBe(false);
  Object.assign(window, { qloDesktop: { isDesktop: "true", notify: vi.fn() } });
  expect(getDesktopBridge()).toBeNull();
  expect(sendDesktopNotification(notification)).toBe("no-bridge");
});

test("a host that lacks a member or fails disturbs nothing", () => {
  const fail = () => {
    throw new Error("окно закрыто");
  };
  window.qloDesktop = { isDesktop: true, notify: fail, setBadge: fail };
  expect(sendDesktopNotification(notification)).toBe("bridge-error");
  setDesktopBadge(3);
  subscribeDesktopNotificationClick(() => {})();
});
