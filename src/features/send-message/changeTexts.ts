import { messagePlainText } from "@/entities/messages/plainText";
import { RefusedError } from "@/entities/outbox/errors";
import type { MessageChange } from "@/entities/outbox/messageChanges";
import { translate } from "@/shared/lib/i18n/translate";

const NAME_LENGTH = 40;

/** What a message is called where it isn't on the screen. */
export function messageName(text: string): string {
  const name = messagePlainText(text);
  return name.length > NAME_LENGTH ? `${name.slice(0, NAME_LENGTH).trimEnd()}…` : name;
}

/** Of a message that is still as it was. Its chat may have been left long since. */
export function unchangedText({ kind, text }: Pick<MessageChange, "kind" | "text">, error: unknown): string {
  if (error instanceof RefusedError) return error.message;
  const name = messageName(text);
  if (kind === "correction") return translate("Не удалось изменить сообщение «{{name}}»", { name });
  return name
    ? translate("Не удалось удалить сообщение «{{name}}»", { name })
    : translate("Не удалось удалить сообщение");
}
