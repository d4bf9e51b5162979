import { translate } from "@/shared/lib/i18n/translate";
import { isPageRightToLeft } from "@/shared/lib/text/direction";
import type { CodeChannel } from "./api";

interface ChannelTexts {
  sent: string;
  title: string;
  subtitle: string;
}

const TEXTS: Record<CodeChannel, ChannelTexts> = {
  sms: {
    sent: "Код отправлен по SMS на {{phone}}",
    title: "Код из SMS",
    subtitle: "Отправили SMS на {{phone}}",
  },
  push: {
    sent: "Код отправлен в приложение",
    title: "Код для входа",
    subtitle: "Код отправлен в приложение",
  },
  system_chat: {
    sent: "Код отправлен в чат «Уведомления» на вашем телефоне",
    title: "Код для входа",
    subtitle: "Мы отправили код в приложение на вашем телефоне — в чат «Уведомления»",
  },
  telegram: {
    sent: "Код отправлен в Telegram",
    title: "Код для входа",
    subtitle: "Отправили код в Telegram",
  },
  unknown: { sent: "Код отправлен", title: "Код для входа", subtitle: "Код отправлен" },
};

/** Without the mark the plus would stand behind the number. */
const written = (phone: string) => (isPageRightToLeft() ? `\u200e${phone}` : phone);

export const codeSentText = (channel: CodeChannel, phone: string) =>
  translate(TEXTS[channel].sent, { phone: written(phone) });
export const codeTitle = (channel: CodeChannel) => translate(TEXTS[channel].title);
export const codeSubtitle = (channel: CodeChannel, phone: string) =>
  translate(TEXTS[channel].subtitle, { phone: written(phone) });
