/*
 * Tests the backgrounds from the stored setting, through the user's files and their URLs, to the
 * places where particles and bulbs are drawn. The store is driven through its real hook, inside a
 * component that leaves the result of its latest render in a map. Parsing, curves and geometry are
 * called directly, with expected numbers that pin down what other devices must draw as well.
 */
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { useViewerStore } from "@/entities/users/viewerStore";
import { drawUntil, showOnTestPage } from "@/shared/ui/showOnTestPage";
import { PACKAGE_PRESET_IDS } from "./catalogue";
import { getBackgroundFile } from "./files";
import { parseChatBackgroundLayer } from "./layers";
import { blinkOpacity, twinkleOpacity } from "./opacityCurves";
import { loadChatBackgroundPackage, parseChatBackgroundPreset } from "./packagePresets";
import { hangGarland, paintedArea, particleCopies } from "./paintingGeometry";
import { particleScatter, pickColorSlot, seededScatter64 } from "./scatter";
import { backgroundFileId, DEFAULT_CHAT_BACKGROUND, parseChatBackgroundSetting } from "./setting";
import { useChatBackground } from "./settingsStore";
import { useBackgroundFileUrl } from "./useBackgroundFileUrl";

/**
 * Has to be the key that the store uses, since one test rewrites the entry under it by hand.
 */
const KEY = "qlo.chat-backgrounds.v1";

const photo = (text: string) => new File([text], "photo.png", { type: "image/png" });

function useChat(id: string) {
  const background = useChatBackground(id);
  return { ...background, url: useBackgroundFileUrl(backgroundFileId(background.settings.kind)) };
}

const chats = new Map<string, ReturnType<typeof useChat>>();

function Chat({ id }: { id: string }) {
  chats.set(id, useChat(id));
  return null;
}

async function show(id: string) {
  await showOnTestPage(<Chat id={id} />);
  // Gives back a function, not the result itself: after each `act` a test must read the newest
  // render, and a value held from before would show the old setting.
  return () => chats.get(id) as ReturnType<typeof useChat>;
}

async function choose(chat: () => ReturnType<typeof useChat>, file: File) {
  await act(() => chat().install(file, "image"));
  // The URL comes by way of a later render than the one in which `install` settles, so it is
  // waited for.
  await drawUntil(() => expect(chat().url).toBe("blob:1"));
}

beforeEach(() => {
  localStorage.clear();
  // Every file gets the same address. Tests that tell files apart must therefore go by id or
  // content.
  URL.createObjectURL = () => "blob:1";
  URL.revokeObjectURL = () => {};
});

test.each([
  [null, {}],
  [{ kind: { type: "preset", id: "lava" }, dimming: 2, isAnimated: "yes" }, { dimming: 0.85 }],
  [{ kind: { type: "image", fileId: "" }, dimming: "0.5", isAnimated: false }, { isAnimated: false }],
  [
    { kind: { type: "preset", id: "snow", old: 1 }, dimming: -1 },
    { kind: { type: "preset", id: "snow" }, dimming: 0 },
  ],
])("of the stored setting %j what is sound is used", (stored, differs) => {
  // A row names only what differs from the default. Each part is judged by itself: a dimming of 2
  // is cut to 0.85 and one of -1 raised to 0, while an unknown preset falls back to the default
  // without spoiling the rest.
  expect(parseChatBackgroundSetting(stored)).toEqual({ ...DEFAULT_CHAT_BACKGROUND, ...differs });
});

test("an own photo stays until something else is chosen", async () => {
  const chat = await show("photo");
  const fileIdNow = () => backgroundFileId(chat().settings.kind) ?? "";
  act(() => chat().setDimming(0.5));
  await choose(chat, photo("first"));
  const first = fileIdNow();
  expect(await (await getBackgroundFile(first))?.text()).toBe("first");
  expect(chat().settings).toMatchObject({ dimming: 0.5, kind: { type: "image" } });

  // Only reading its content fails. `install` has to answer false instead of throwing, and the
  // photo chosen before must stay.
  const broken = Object.assign(photo(""), { arrayBuffer: () => Promise.reject(new Error("gone")) });
  expect(await chat().install(broken, "video")).toBe(false);
  expect(fileIdNow()).toBe(first);

  await choose(chat, photo("second"));
  const second = fileIdNow();
  // The replaced file is removed some time after the choice, not together with it, hence the wait.
  await drawUntil(async () => expect(await getBackgroundFile(first)).toBeNull());
  // A change that leaves the kind alone must not take the photo's file with it.
  act(() => chat().setAnimated(false));
  expect(await getBackgroundFile(second)).not.toBeNull();
  act(() => chat().reset());
  await drawUntil(async () => expect(await getBackgroundFile(second)).toBeNull());
  expect(chat().settings).toEqual(DEFAULT_CHAT_BACKGROUND);
});

test("what another tab has chosen meanwhile is not put back", async () => {
  const [a, b] = [await show("a"), await show("b")];
  act(() => a().apply({ type: "preset", id: "snow" }));
  act(() => b().apply({ type: "preset", id: "mesh" }));
  // Plays the other tab: the storage now says "space" for the first chat while this page still
  // remembers "snow". Nothing announces it, as a page gets no storage event for its own writes.
  // Both changes that follow must start from the storage, or "snow" would be written back.
  const elsewhere = localStorage.getItem(KEY)?.replace('"snow"', '"space"') ?? "";
  localStorage.setItem(KEY, elsewhere);
  act(() => b().setDimming(0.1));
  act(() => a().setDimming(0.2));
  expect(a().settings).toMatchObject({ kind: { id: "space" }, dimming: 0.2 });
  expect(b().settings).toMatchObject({ kind: { id: "mesh" }, dimming: 0.1 });
});

test("two people in one browser have backgrounds of their own", async () => {
  const chat = await show("shared");
  // The same chat with its id in capitals: what is chosen under one spelling must show under the
  // other.
  const sameChat = await show("SHARED");
  act(() => sameChat().apply({ type: "preset", id: "snow" }));
  // The choice belongs to the viewer as well as to the chat. Anna finds the theme, and the earlier
  // choice is back once she is gone.
  act(() => useViewerStore.setState({ viewer: { uuid: "anna" } as never }));
  expect(chat().settings.kind).toEqual({ type: "theme" });
  act(() => useViewerStore.setState({ viewer: null }));
  expect(chat().settings.kind).toEqual({ type: "preset", id: "snow" });
});

test("the address of a photo ends when it is shown no more", async () => {
  const revoke = vi.spyOn(URL, "revokeObjectURL");
  const chat = await show("url");
  await choose(chat, photo("x"));
  // While the photo is shown its address must stay valid; after the reset it is to be given up
  // once and no more.
  expect(revoke).not.toHaveBeenCalled();
  act(() => chat().reset());
  expect(chat().url).toBeNull();
  expect(revoke).toHaveBeenCalledExactlyOnceWith("blob:1");
});

test("particles lie where they lie on every other device", () => {
  // Fixed numbers on purpose: another generator might scatter just as evenly, and yet put each
  // particle elsewhere.
  expect(seededScatter64(1, 1)).toEqual([{ x: 0.4153, y: 0.1196, scale: 0.287 }]);
  const [later] = particleScatter(1, 11, 2);
  expect(later?.x).toBeCloseTo(0.2403, 4);
  // In version 2 size and alpha vary apart from each other, while in version 1, checked below, one
  // number serves for both.
  expect(later?.sizeT).not.toBe(later?.alphaT);
  const first = particleScatter(70, 11, 1);
  // The very same array comes back for the same arguments, so callers share it and mustn't change
  // it.
  expect(particleScatter(70, 11, 1)).toBe(first);
  expect(first.every(({ sizeT, alphaT }) => sizeT === alphaT)).toBe(true);
  // A value close to 1 still picks the last colour, not one past the end, and an empty list gives
  // slot 0.
  expect([pickColorSlot([3], 0.9), pickColorSlot([2, 3, 4], 0.999), pickColorSlot([], 0.5)]).toEqual([
    3, 4, 0,
  ]);
});

test("lights go between their darkest and their full brightness", () => {
  // With 4 blinks each takes a quarter of the period, so 1/8 is the middle of the first, where the
  // light is darkest.
  expect([blinkOpacity(0, 3, 4, 0.12, 0), blinkOpacity(0, 3, 4, 0.12, 1 / 8)]).toEqual([1, 0.12]);
  expect([0, 0.5].map((phase) => twinkleOpacity(0, 3, 1, undefined, 2, phase))).toEqual([0.45, 0.18]);
  // The range isn't a pair of opacities: 0.25 lies below both of its ends.
  expect(twinkleOpacity(0, 3, 1, [0.6, 0.9], 1, 0.5)).toBe(0.25);
});

test.each([
  [{ type: "gradient", colors: [1] }, null],
  [{ type: "paths", viewBox: [0, 0, 10] }, null],
  [
    { type: "paths", viewBox: [0, 0, 9, 9], items: [{ d: "M0 0" }, {}] },
    { items: [{ d: "M0 0", color: 0, alpha: 1 }] },
  ],
  [{ type: "particles", colors: [], color: 6 }, null],
  [
    { type: "particles", color: 6, count: 400, size: [4, 2] },
    { colors: [6], count: 150, size: [2, 4], sprite: null },
  ],
  [
    { type: "particles", color: 6, count: -3, move: { dir: "up" } },
    { count: 0, direction: "up", laps: 1 },
  ],
  [{ type: "strings", color: 6 }, null],
  [
    { type: "strings", colors: [6, "7"], glowAlpha: 0.2, offAlpha: { dark: 0.1 } },
    { colors: [6], glowAlpha: { light: 0.2, dark: 0.2 }, offAlpha: { light: 0.3, dark: 0.1 } },
  ],
  [{ type: "twinkle", color: 1, range: [0.6, 0.2] }, { range: [0, 1] }],
  [{ type: "lava", colors: [1, 2] }, null],
])("the layer %j is read", (wire, layer) => {
  // Null stands for a layer that is refused as a whole, such as a gradient with a single colour.
  // Otherwise only the named fields are compared, and faulty values are mended: 400 particles
  // become 150, the colour "7" is dropped, and a range that runs backwards becomes 0 to 1.
  const read = parseChatBackgroundLayer(wire);
  if (layer) expect(read).toMatchObject(layer);
  else expect(read).toBeNull();
});

test("every background of the package can be drawn", async () => {
  const layers = [{ type: "gradient", colors: [0, 1] }];
  // Good layers don't help an id that the client draws itself, and a packaged id is no use without
  // a single readable layer. A period of 0 is raised to 1.
  expect(parseChatBackgroundPreset({ id: "aurora", layers })).toBeNull();
  expect(parseChatBackgroundPreset({ id: "snow", layers: [{}] })).toBeNull();
  expect(parseChatBackgroundPreset({ id: "snow", layers, period: 0 })).toMatchObject({
    version: 1,
    period: 1,
  });
  const presets = await loadChatBackgroundPackage();
  // The order counts too, not only which presets there are.
  expect([...presets.keys()]).toEqual(PACKAGE_PRESET_IDS);
});

const phone = { width: 400, height: 800 };

test("a thumbnail shows a phone's chat made smaller", () => {
  // The tile is widened to 390 with its proportions kept: 104 * 390 / 150 is 270.4. A phone's own
  // size is left as it is.
  expect(paintedArea({ width: 150, height: 104 })).toEqual({ width: 390, height: expect.closeTo(270.4) });
  expect(paintedArea(phone)).toEqual(phone);
});

test("particles cross the area without a gap, and sway in over its edges", () => {
  const snow = { type: "particles", color: 2, count: 70, seed: 11, sway: { amp: 5, cycles: 2 } };
  const layerOf = (dir: string) => {
    const layer = parseChatBackgroundLayer({ ...snow, move: { dir } });
    if (layer?.type !== "particles") throw new Error("not read");
    return layer;
  };
  // The copy has to lie on the side that the movement comes from: what falls needs one a whole
  // height above, at -800.
  for (const [dir, behind] of [
    ["down", { x: 0, y: -800 }],
    ["up", { x: 0, y: 800 }],
    ["right", { x: -400, y: 0 }],
  ] as const) {
    const copies = particleCopies(layerOf(dir), 1, phone);
    // Copies come in pairs, the particle at an even index and its trailing copy right after it.
    const trailing = copies.filter((_, index) => index % 2);
    expect(trailing).toEqual(
      copies
        .filter((_, index) => index % 2 === 0)
        .map(({ x, y, ...look }) => ({ x: x + behind.x, y: y + behind.y, ...look })),
    );
  }
  const atRest = particleCopies(layerOf("down"), 1, phone).filter((_, index) => index % 2 === 0);
  // The remainder by 400 also counts a copy that lies a whole width to the side.
  const placesOf = (x: number) => atRest.filter((copy) => Math.abs(copy.x - x) % 400 < 0.001).length;
  const count = (from: number, to: number) =>
    particleScatter(70, 11, 1).flatMap(({ x }) => (x >= from && x < to ? placesOf(x * 400) : []));
  // A particle within 2% of a side edge must be there twice, once at each side, so that one sways
  // in as the other sways out. Well inside the area a second one would be waste.
  expect(new Set([...count(0, 0.02), ...count(0.98, 1)])).toEqual(new Set([2]));
  expect(new Set(count(0.05, 0.95))).toEqual(new Set([1]));
});

test("bulbs hang below their wire, and are dealt into groups", () => {
  const layer = parseChatBackgroundLayer({
    type: "strings",
    colors: [2, 3],
    perWire: 4,
    groups: 3,
    size: 0.1,
    wires: [{ y: 0.5 }, { y: 0.25, tilt: 0.5, sag: 0.1 }],
  });
  if (layer?.type !== "strings") throw new Error("not read");
  const { bulbs, wires, radius } = hangGarland(layer, phone);
  // The size is a fraction of the width and measures the whole bulb: 0.1 of 400 is 40 across.
  expect(radius).toBe(20);
  // Group first, then colour. The dealing runs on from wire to wire: the fifth bulb, first on the
  // second wire, is in group 1 and not in 0 again.
  expect(bulbs.map(({ group, slot }) => `${group}${slot}`)).toEqual([
    "02",
    "13",
    "22",
    "03",
    "12",
    "23",
    "02",
    "13",
  ]);
  expect(bulbs[0]).toMatchObject({ socket: [expect.closeTo(35), 400], y: 434 });
  expect(wires[1]?.[0]).toEqual([expect.closeTo(-20), 200]);
  // The middle of a wire that runs from -20 to 420. Its height adds up from the start at 200, half
  // of the tilt of 400, and the sag of 80.
  expect(wires[1]?.[16]).toEqual([expect.closeTo(200), expect.closeTo(480)]);
});
