import { importWithRetry } from "@/shared/lib/react/lazyWithRetry";
import { asNumber, parseList } from "@/shared/lib/wire/fields";
import { kind, number, oneOf, type Parsed, record } from "@/shared/lib/wire/record";
import { PACKAGE_PRESET_IDS, type PackagePresetId } from "./catalogue";
import { parseChatBackgroundLayer } from "./layers";

/** A background that is described by its layers, the rearmost first. */
export type ChatBackgroundPreset = Parsed<typeof parseChatBackgroundPreset>;
export const parseChatBackgroundPreset = record({
  id: oneOf(...PACKAGE_PRESET_IDS)("id"),
  /** Says how particles are scattered and stars twinkle. */
  version: number("version").or(1),
  /** Seconds until everything moves as at the beginning. */
  period: kind((value) => Math.max(asNumber(value) ?? 10, 1))("period"),
  layers: kind((value) => {
    const layers = parseList(value, parseChatBackgroundLayer);
    return layers.length > 0 ? layers : null;
  })("layers"),
});

let loading: Promise<ReadonlyMap<PackagePresetId, ChatBackgroundPreset>> | undefined;

/** Loaded once for the life of the page. */
export function loadChatBackgroundPackage() {
  loading ??= importWithRetry(() => import("./package/presets")).then(({ default: content }) => {
    const presets = parseList(content.presets, parseChatBackgroundPreset);
    return new Map(presets.map((preset) => [preset.id, preset]));
  });
  return loading;
}
