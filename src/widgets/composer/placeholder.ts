import { translate } from "@/shared/lib/i18n/translate";

interface PlaceholderInputs {
  isMobile: boolean;
  isEditing: boolean;
  /** The outside channels that the message goes to as well. */
  channelCount: number;
  isForAll: boolean;
  /** The stream that alone would see the message otherwise. */
  teamName: string | null;
}

/** The empty field says who will read what is written in it. */
export function composerPlaceholder({
  isMobile,
  isEditing,
  channelCount,
  isForAll,
  teamName,
}: PlaceholderInputs): string {
  if (isEditing) return isMobile ? translate("Редактировать…") : translate("Редактировать сообщение…");
  if (channelCount > 0 && !isMobile) {
    const noun = channelCount === 1 ? translate("канал") : translate("каналов");
    return translate("Сообщение в {{count}} {{noun}}…", { count: channelCount, noun });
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
