import { act } from "react";
import { expect, test, vi } from "vitest";
import { showOnTestPage } from "../showOnTestPage";
import { Avatar } from "./Avatar";
import { nameInitials } from "./identityLook";

test("the initials stand there until there is a picture, and again when it fails", async () => {
  const onImageError = vi.fn();
  const avatar = (src: string) => <Avatar name="Вера Соколова" src={src} onImageError={onImageError} />;
  const { host, show } = await showOnTestPage(avatar("/old.png"));
  await act(async () => host.querySelector("img")?.dispatchEvent(new Event("error")));
  expect(host.querySelector("img")).toBeNull();
  expect(host.textContent).toBe("ВС");
  expect(onImageError).toHaveBeenCalledOnce();

  await show(avatar("/new.png"));
  expect(host.querySelector("img")?.getAttribute("src")).toBe("/new.png");
  expect(host.textContent).toBe("ВС");
  await act(async () => host.querySelector("img")?.dispatchEvent(new Event("load")));
  expect(host.textContent).toBe("");
});

test.each([
  ["  вера   соколова-ким иванова ", "ВС"],
  ["🚀 Запуск 4.0", "З4"],
  ["«Север» (склад)", "СС"],
  ["Анна — юрист", "АЮ"],
  ["🔥", "🔥"],
  [" ", ""],
])("initials of %j: %s", (name, initials) => {
  expect(nameInitials(name)).toBe(initials);
});
