import {
  type AttachmentFileInfo,
  type AttachmentKind,
  attachmentKind,
  CALL_RECORDING_TITLE,
} from "@/entities/attachments/kinds";
import { translate } from "@/shared/lib/i18n/translate";
import { asList, asRecord, asText } from "@/shared/lib/wire/fields";

const KIND_ORDER = ["voice", "videonote", "photo", "video", "audio", "file"] as const;
const KIND_LABELS: Record<AttachmentKind, { one: string; many: string }> = {
  voice: { one: "голосовое сообщение", many: "{{count}} голосовых" },
  videonote: { one: "видеосообщение", many: "{{count}} видеосообщения" },
  photo: { one: "фото", many: "{{count}} фото" },
  video: { one: "видео", many: "{{count}} видео" },
  audio: { one: "аудио", many: "{{count}} аудио" },
  file: { one: "файл", many: "{{count}} файл" },
};

/** "Стикер 🎉"; takes the record or what the service sent. */
export function stickerPreview(sticker: unknown): string | null {
  const record = asRecord(sticker);
  if (!record) return null;
  const emoji = asText(asList(record.emojis)[0])?.trim();
  return emoji ? `${translate("Стикер")} ${emoji}` : translate("Стикер");
}

/** "Голосовое сообщение, 2 фото, файл": what stands for a message without a text. */
export function attachmentSummaryText(
  attachments: readonly AttachmentFileInfo[] | null | undefined,
  messageType?: string | null,
  sticker?: unknown,
): string | null {
  const stickerText = stickerPreview(sticker);
  if (stickerText) return stickerText;
  if (messageType === "call") return null;
  const isRecording = attachments?.some(({ name }) => name === CALL_RECORDING_TITLE);
  if (isRecording || messageType === "call_record_added") return translate("Запись звонка");

  const kinds = (attachments ?? []).map(attachmentKind);
  const labels = KIND_ORDER.flatMap((kind) => {
    const count = kinds.filter((other) => other === kind).length;
    return count ? [attachmentKindLabel(kind, count)] : [];
  });
  const text = labels.join(", ");
  return text ? text.charAt(0).toUpperCase() + text.slice(1) : null;
}

function attachmentKindLabel(kind: AttachmentKind, count: number): string {
  return translate(KIND_LABELS[kind][count === 1 ? "one" : "many"], { count });
}

/** The shorter form: "Медиа" or "Файл", by the first attachment. */
export function attachmentPreviewLabel(
  attachments: readonly AttachmentFileInfo[] | null | undefined,
  sticker?: unknown,
): string | null {
  const stickerText = stickerPreview(sticker);
  if (stickerText) return stickerText;
  const first = attachments?.[0];
  if (!first) return null;
  return translate(/^(?:media|image)$/i.test(first.type) ? "Медиа" : "Файл");
}
