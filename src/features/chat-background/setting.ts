import { asNumber, asText } from "@/shared/lib/wire/fields";
import { flag, kind, oneOf, type Parsed, record } from "@/shared/lib/wire/record";
import { findChatBackgroundPreset } from "./catalogue";

const parsePresetKind = record({
  type: oneOf("preset")("type"),
  id: kind((value) => findChatBackgroundPreset(value)?.id)("id"),
});

/** The user's own file, see `files`. */
const parseFileKind = record({
  type: oneOf("image", "video")("type"),
  fileId: kind((value) => asText(value) || null)("fileId"),
});

export type ChatBackgroundKind =
  { type: "theme" } | Parsed<typeof parsePresetKind> | Parsed<typeof parseFileKind>;

const parseKind = (value: unknown): ChatBackgroundKind =>
  parsePresetKind(value) ?? parseFileKind(value) ?? { type: "theme" };

/** More would hide the picture. */
export const MAX_BACKGROUND_DIMMING = 0.85;

export const BACKGROUND_DIMMING_STEP = 0.05;

export const clampBackgroundDimming = (dimming: number): number =>
  Math.min(Math.max(dimming, 0), MAX_BACKGROUND_DIMMING);

/** In the steps in which it is chosen. */
export const dimmingVeilOpacity = (dimming: number): number =>
  (Math.round(clampBackgroundDimming(dimming) / BACKGROUND_DIMMING_STEP) * 5) / 100;

const parseStored = record({
  kind: kind(parseKind)("kind"),
  /** How much the page's colour covers an own photo or video. */
  dimming: kind((value) => clampBackgroundDimming(asNumber(value) ?? 0.3))("dimming"),
  isAnimated: flag("isAnimated").or(true),
});

export type ChatBackgroundSetting = Parsed<typeof parseStored>;

export const DEFAULT_CHAT_BACKGROUND: ChatBackgroundSetting = {
  kind: { type: "theme" },
  dimming: 0.3,
  isAnimated: true,
};

/** What is broken in a stored setting takes its default, the rest stays. */
export const parseChatBackgroundSetting = (stored: unknown): ChatBackgroundSetting =>
  parseStored(stored) ?? DEFAULT_CHAT_BACKGROUND;

export const backgroundFileId = (kind: ChatBackgroundKind): string | null =>
  "fileId" in kind ? kind.fileId : null;

export const hasBackgroundFile = ({ kind }: ChatBackgroundSetting): boolean =>
  backgroundFileId(kind) !== null;

export const canAnimateBackground = ({ kind }: ChatBackgroundSetting): boolean =>
  kind.type === "preset" || kind.type === "video";
