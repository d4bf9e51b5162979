import { act } from "react";
import { expect, test, vi } from "vitest";
import { appToast } from "../lib/toast";
import { FileDropZone } from "./FileDropZone";
import { showOnTestPage } from "./showOnTestPage";

test("the veil stays while files cross what lies inside, and goes when they leave or fall; a folder is not taken", async () => {
  const onFiles = vi.fn();
  const tell = vi.spyOn(appToast, "info").mockReturnValue();
  const zone = (isActive: boolean) => (
    <FileDropZone isActive={isActive} onFiles={onFiles}>
      <p>
        <i />
      </p>
    </FileDropZone>
  );
  const { host, show } = await showOnTestPage(zone(true));
  const file = new File(["1"], "план.txt");
  const folder = new File([], "Фото");
  const files = [folder, file];
  const items = files.map((item) => ({
    webkitGetAsEntry: () => ({ isDirectory: item === folder }),
    getAsFile: () => item,
  }));
  const drag = async (type: string, place = "p", types = ["Files"]) => {
    const dataTransfer = { types, files, items, dropEffect: "" };
    const event = Object.assign(new Event(type, { bubbles: true, cancelable: true }), { dataTransfer });
    await act(async () => host.querySelector(place)?.dispatchEvent(event));
    return {
      isVeiled: host.textContent !== "",
      isTaken: event.defaultPrevented,
      effect: dataTransfer.dropEffect,
    };
  };

  expect(await drag("dragenter", "p", ["text/plain"])).toMatchObject({ isVeiled: false, isTaken: false });
  await drag("dragenter");
  await drag("dragenter", "i");
  expect(await drag("dragleave")).toMatchObject({ isVeiled: true });
  expect(await drag("dragleave", "i")).toMatchObject({ isVeiled: false });

  await drag("dragenter", "i");
  host.querySelector("i")?.remove();
  await drag("dragenter");
  expect(await drag("dragleave")).toMatchObject({ isVeiled: false });

  await drag("dragenter");
  expect(await drag("dragover")).toMatchObject({ effect: "copy" });
  expect(await drag("drop")).toEqual({ isVeiled: false, isTaken: true, effect: "" });
  expect(onFiles).toHaveBeenCalledExactlyOnceWith([file]);
  expect(tell).toHaveBeenCalledOnce();

  await drag("dragenter");
  await show(zone(false));
  expect(await drag("dragover")).toEqual({ isVeiled: false, isTaken: true, effect: "none" });
  await drag("drop");
  expect(onFiles).toHaveBeenCalledOnce();
});

test("a click that slips on a picture doesn't drag it, so that it isn't attached", async () => {
  const { host } = await showOnTestPage(
    <FileDropZone isActive onFiles={() => {}}>
      <img alt="" />
      <a href="/">Ссылка</a>
    </FileDropZone>,
  );
  const startDrag = (selector: string) =>
    host.querySelector(selector)?.dispatchEvent(new Event("dragstart", { bubbles: true, cancelable: true }));
  expect([startDrag("img"), startDrag("a")]).toEqual([false, true]);
});
