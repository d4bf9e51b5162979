import { expect, test, vi } from "vitest";
import { clampCropOffsets, cropDrawRect } from "./crop";
import { fitImageBox, isGifAttachment } from "./fitImageBox";
import { normalizeAvatarImage } from "./normalizeAvatarImage";

test.each([
  [
    { width: 1000, height: 500 },
    { width: 320, height: 160 },
  ],
  [
    { width: 100, height: 50 },
    { width: 100, height: 50 },
  ],
  [
    { width: 2000, height: 20 },
    { width: 320, height: 48 },
  ],
  [{ width: 0, height: 100 }, null],
])("a picture gets its box before it loads: %o", (size, box) => {
  expect(fitImageBox(size, 320, 320)).toEqual(box);
});

test("a moving picture is known by its extension or its name", () => {
  expect([{ extension: "GIF" }, { name: "cat.GIF" }, { name: "gif.png" }].map(isGifAttachment)).toEqual([
    true,
    true,
    false,
  ]);
});

test("a photo always covers the crop frame, and the file shows what the frame shows", () => {
  const wide = { imgW: 1000, imgH: 500, frame: 280, zoom: 1, ox: 200, oy: 50 };
  expect(clampCropOffsets(wide)).toEqual({ ox: 140, oy: 0 });
  expect(clampCropOffsets({ ...wide, imgW: 500 })).toEqual({ ox: 0, oy: 0 });
  expect(cropDrawRect(wide, 280)).toEqual({ x: 0, y: 0, w: 560, h: 280 });
  expect(cropDrawRect(wide, 560)).toEqual({ x: 0, y: 0, w: 1120, h: 560 });
});

test.each([
  ["Отпуск.2026.webp", "image/webp", [4000, 3000], "Отпуск.2026.jpg image/jpeg 1024x768 on white"],
  [".png", "image/png", [800, 600], "avatar.png image/png 800x600"],
  ["cat.gif", "image/gif", [800, 600], "cat.gif image/gif"],
  ["broken.jpg", "image/jpeg", [0, 0], "broken.jpg image/jpeg"],
])("a new avatar is small before it is uploaded: %s", async (name, type, [width = 0, height = 0], result) => {
  const close = vi.fn();
  vi.stubGlobal("createImageBitmap", async () => ({ width, height, close }));
  const drawn: string[] = [];
  const context = {
    fillRect: () => drawn.push(" on white"),
    drawImage: (_: unknown, _x: number, _y: number, w: number, h: number) => drawn.unshift(` ${w}x${h}`),
  };
  const canvas = {
    getContext: () => context,
    toBlob: (done: (blob: Blob) => void, blobType: string) => done(new Blob(["small"], { type: blobType })),
  };
  vi.stubGlobal("document", { createElement: () => canvas });

  const file = await normalizeAvatarImage(new File(["big"], name, { type }));
  expect(`${file.name} ${file.type}${drawn.join("")}`).toBe(result);
  expect(close).toHaveBeenCalledTimes(type === "image/gif" ? 0 : 1);
});
