import type { ComposerAttachment } from "@/entities/drafts/records";
import type { StickerRecord } from "@/entities/messages/sticker";
import { stickerErrorMessage } from "@/entities/messages/stickerTexts";
import {
  ConcurrentEditYieldedError,
  GivenBackError,
  RefusedError,
  WaitsForNetworkError,
} from "@/entities/outbox/errors";
import type { SendParams } from "@/entities/outbox/sendParams";
import { isAbortError } from "@/shared/lib/async/abort";
import { translate } from "@/shared/lib/i18n/translate";
import { hasVisibleText } from "@/shared/lib/text/hasVisibleText";
import { appToast } from "@/shared/lib/toast";
import { unchangedText } from "./changeTexts";

/** Whoever is writing the next message looks up late. */
const TIME_TO_ACT_MS = 10_000;

type Send = (params: SendParams) => Promise<unknown>;

export interface WrittenMessage extends Omit<SendParams, "attachments"> {
  attachments: readonly ComposerAttachment[];
}

/**
 * What stands in a composer goes out. False: it failed, and the user was told. Rejects only with what the composer takes
 * back.
 */
export async function sendWritten(send: Send, written: WrittenMessage): Promise<boolean> {
  const { text, attachments, replyQuote, ...params } = written;
  const files = attachments.flatMap(({ file, type }) => (type === "document" ? [] : { file, type }));
  if (!hasVisibleText(text) && files.length === 0) return false;
  try {
    const quote = params.replyToId && replyQuote ? { replyQuote } : {};
    await send({ ...params, ...quote, text: text.trim(), attachments: files });
    return true;
  } catch (error) {
    if (error instanceof GivenBackError) throw error;
    tellUnsent(error, "Failed to send thread message", "Не удалось отправить сообщение");
    return false;
  }
}

/** Never fails: the user was told. */
export async function sendSticker(
  send: Send,
  sticker: StickerRecord,
  params: Pick<SendParams, "replyToId" | "audience">,
): Promise<void> {
  try {
    await send({ text: "", sticker, ...params });
  } catch (error) {
    const text = stickerErrorMessage(error, "Не удалось отправить стикер");
    tellUnsent(error, "Failed to send sticker", text);
  }
}

/** Rejects when the message keeps its old text; the user was told already, and can go on with the new one. */
export async function saveCorrection(
  update: (messageId: string, text: string) => Promise<unknown>,
  messageId: string,
  text: string,
  correctAgain?: () => void,
): Promise<void> {
  try {
    await update(messageId, text);
  } catch (error) {
    if (isAbortError(error)) return;
    console.error("Failed to update thread message", error);
    const sentence = unchangedText({ kind: "correction", text }, error);
    const kind = error instanceof ConcurrentEditYieldedError ? "warning" : "error";
    if (correctAgain) {
      const action = { label: translate("Изменить"), onClick: correctAgain };
      appToast.withAction(kind, sentence, { action, duration: TIME_TO_ACT_MS });
    } else appToast[kind](sentence);
    throw error;
  }
}

/** One that waits for the network says so in its row, and who is told that it failed writes it again. */
function tellUnsent(error: unknown, log: string, text: string): void {
  if (!(error instanceof WaitsForNetworkError)) tellFailure(error, log, text);
}

/** Whoever cancelled is told nothing. */
export function tellFailure(error: unknown, log: string, text: string): void {
  if (isAbortError(error)) return;
  console.error(log, error);
  appToast.error(error instanceof RefusedError ? error.message : translate(text));
}
