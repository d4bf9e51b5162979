import { asNonBlankText, asNumber, asRecord, asText, parseList } from "@/shared/lib/wire/fields";

export interface StickerRecord {
  id: string;
  packId: string;
  emojis: string[];
  format: "WEBP" | "WEBM";
  width: number;
  height: number;
  url: string;
  previewUrl: string | null;
}

const DEFAULT_SIDE = 512;

export function parseStickerRecord(value: unknown): StickerRecord | null {
  const wire = asRecord(value);
  const id = asNonBlankText(wire?.id);
  const packId = asNonBlankText(wire?.pack_id) ?? asNonBlankText(wire?.packId);
  const format = asText(wire?.format)?.toUpperCase();
  const url = httpsUrl(wire?.url);
  if (!wire || !id || !packId || !url || (format !== "WEBP" && format !== "WEBM")) return null;
  return {
    id,
    packId,
    emojis: parseList(wire.emojis, asNonBlankText),
    format,
    width: side(wire.width),
    height: side(wire.height),
    url,
    previewUrl: httpsUrl(wire.preview_url) ?? httpsUrl(wire.previewUrl),
  };
}

export function stickerPrimaryEmoji(sticker: StickerRecord | null | undefined): string {
  return sticker?.emojis[0]?.trim() ?? "";
}

function side(value: unknown): number {
  const length = asNumber(value) ?? 0;
  return length > 0 ? Math.round(length) : DEFAULT_SIDE;
}

function httpsUrl(value: unknown): string | null {
  const text = asNonBlankText(value);
  return text && URL.canParse(text) && new URL(text).protocol === "https:" ? text : null;
}
