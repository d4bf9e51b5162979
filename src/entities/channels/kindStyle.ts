import { type Accent, accentOf } from "@/shared/ui/accents";

interface ChannelKindStyle {
  accent: Accent;
  /** In Russian. */
  label: string;
}

/** The first that fits counts. */
const KNOWN: [pattern: RegExp, accent: Accent, label: string][] = [
  [/(?:telegram|tg).?bot|bot.?(?:telegram|tg)/i, "sky", "Telegram Bot"],
  [/telegram|^tg(?:[_-]|\b)|телеграм/i, "sky", "Telegram"],
  [/whatsapp|wa[-_]|ватсап/i, "emerald", "WhatsApp"],
  [/\bmax\b|максмесс|max-messenger/i, "violet", "MAX"],
  [/mail|почт|smtp|imap/i, "indigo", "Почта"],
  [/\bsms\b|смс/i, "rose", "SMS"],
  [/viber|вайбер/i, "teal", "Viber"],
  [/signal/i, "amber", "Signal"],
];

/** How a kind of channel looks, known or not: always the same. */
export function channelKindStyle(kindId: string, name: string): ChannelKindStyle {
  const id = kindId.toLowerCase();
  const known = KNOWN.find(([pattern]) => pattern.test(`${id} ${name}`));
  if (known) return { accent: known[1], label: known[2] };
  return { accent: accentOf(id || "channel"), label: "Канал" };
}
