import { translate } from "@/shared/lib/i18n/translate";

interface PlaceholderInputs {
  isMobile: boolean;
  isEditing: boolean;
  /** The outside channels that the message goes to as well. */
  channelCount: number;
  /** The customers whom each message of the chat reaches; null for whose name isn't known. */
  customers: readonly (string | null)[];
  isForAll: boolean;
  /** The stream that alone would see the message otherwise. */
  teamName: string | null;
}

/** The empty field says who will read what is written in it. */
export function composerPlaceholder({
  isMobile,
  isEditing,
  channelCount,
  customers,
  isForAll,
  teamName,
}: PlaceholderInputs): string {
  if (isEditing) return isMobile ? translate("Редактировать…") : translate("Редактировать сообщение…");
  if (channelCount > 0 && !isMobile) {
    const noun = channelCount === 1 ? translate("канал") : translate("каналов");
    return translate("Сообщение в {{count}} {{noun}}…", { count: channelCount, noun });
  }
  // What is for the stream alone isn't copied to them.
  if (customers.length > 0 && (isForAll || !teamName)) {
    const [name] = customers;
    if (!name || customers.length > 1) {
      return isMobile ? translate("Увидят и клиенты") : translate("Сообщение увидят и клиенты");
    }
    return isMobile
      ? translate("Увидит и клиент «{{name}}»", { name })
      : translate("Сообщение увидит и клиент «{{name}}»", { name });
  }
  if (isForAll) return isMobile ? translate("Увидят все") : translate("Сообщение увидят все");
  if (teamName) {
    const stream = { stream: teamName };
    return isMobile
      ? translate("Увидит команда «{{stream}}»", stream)
      : translate("Сообщение увидит команда «{{stream}}»", stream);
  }
  return isMobile ? translate("Напишите сообщение…") : translate("Сообщение");
}
