import { asNonBlankText, asNumber, asText, parseList } from "@/shared/lib/wire/fields";
import { kind, type Parsed, record, whole } from "@/shared/lib/wire/record";

const name = kind(asNonBlankText);
const secureUrl = kind((value) => {
  const sent = asNonBlankText(value);
  return sent && URL.canParse(sent) && new URL(sent).protocol === "https:" ? sent : null;
});
const side = kind((value) => Math.round(Math.max(asNumber(value) ?? 0, 0)) || null);
const DEFAULT_SIDE = 512;

/** Some of its fields have two names: the second is that of stickers stored in this browser. */
export type StickerRecord = Parsed<typeof parseStickerRecord>;
export const parseStickerRecord = record({
  id: name("id"),
  packId: name("pack_id", "packId"),
  emojis: whole((wire) => parseList(wire.emojis, asNonBlankText)),
  format: kind((value) =>
    (["WEBP", "WEBM"] as const).find((format) => format === asText(value)?.toUpperCase()),
  )("format"),
  width: side("width").or(DEFAULT_SIDE),
  height: side("height").or(DEFAULT_SIDE),
  url: secureUrl("url"),
  previewUrl: secureUrl("preview_url", "previewUrl").orNull,
});

export function stickerPrimaryEmoji(sticker: StickerRecord | null | undefined): string {
  return sticker?.emojis[0]?.trim() ?? "";
}
