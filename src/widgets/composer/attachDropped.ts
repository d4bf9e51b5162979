import { getThreadAttachment } from "@/entities/attachments/api";
import type { AttachmentDragPayload } from "@/entities/attachments/dragData";
import { attachmentUnavailableReason } from "@/entities/attachments/errors";
import type { AttachmentSource } from "@/entities/attachments/sourceOverride";
import { attachmentUnavailableText } from "@/entities/attachments/texts";
import { isLargeUploadFile } from "@/entities/uploads/isLargeUploadFile";
import type { ThreadSummary } from "@/features/conversation/threadSummary";
import type { MentionedTextStore } from "@/features/text-input/mentionedText";
import { translate } from "@/shared/lib/i18n/translate";
import { isHttpUrl } from "@/shared/lib/safeUrl";
import { appToast } from "@/shared/lib/toast";
import type { ComposerController } from "./useComposerController";

interface Composer extends Pick<ComposerController, "handleFilesDropped"> {
  written: Pick<MentionedTextStore, "insertDocument" | "insertText">;
}

/** Puts into the composer what the conversation has already: documents and links as text, files once more. */
export async function attachDropped(
  payload: AttachmentDragPayload,
  composer: Composer,
  { id: threadId, teamId, resource, streamId }: ThreadSummary,
  field: HTMLTextAreaElement | null,
  source: AttachmentSource | null,
): Promise<void> {
  const { kind, id, name = "", url, extension, size = 0 } = payload;
  if (kind === "document") {
    composer.written.insertDocument({ id, name }, field);
    return;
  }
  if (kind === "link") {
    const address = url || name;
    if (isHttpUrl(address)) composer.written.insertText(address, field);
    return;
  }
  if (!teamId && !source) return;
  if (isLargeUploadFile({ size })) {
    appToast.info(translate("Файл больше 200 МБ сюда не перетащить — перешлите сообщение с ним"));
    return;
  }
  try {
    const blob = source
      ? await source.fetchBlob(id, {})
      : await getThreadAttachment(teamId ?? "", threadId, id, { resource, streamId });
    composer.handleFilesDropped([new File([blob], fileName(name, extension), { type: blob.type })]);
  } catch (error) {
    console.error("Не удалось прикрепить вложение из панели", error);
    const reason = attachmentUnavailableReason(error);
    appToast.error(reason ? attachmentUnavailableText(reason) : translate("Не удалось прикрепить вложение"));
  }
}

function fileName(given: string, extension = ""): string {
  const name = given.trim() || "attachment";
  const ending = extension && `.${extension.toLowerCase()}`;
  return name.toLowerCase().endsWith(ending) ? name : name + ending;
}
