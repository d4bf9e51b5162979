import { AtSign, BellRing, type LucideIcon, ShieldAlert, UserRound, UsersRound } from "lucide-react";
import {
  isNotificationMode,
  type NotificationLevel,
  type NotificationMode,
} from "@/entities/notifications/records";
import { ApiError } from "@/shared/lib/http/ApiError";
import { extractErrorCode } from "@/shared/lib/http/errors";
import { translate } from "@/shared/lib/i18n/translate";
import { isAccessLostError } from "@/shared/lib/query/errorPolicy";

/** "inherit": as the place around the chat. */
export type NotificationChoice = NotificationLevel | "inherit";

export interface NotificationOption<Choice extends NotificationChoice = NotificationChoice> {
  value: Choice;
  label: string;
  description: string;
  Icon: LucideIcon;
  /** Stands back while it isn't chosen. */
  isQuiet?: boolean;
}

const LABELS: Record<NotificationLevel, string> = {
  all: "Все сообщения",
  participating: "Только где я участвую",
  mentions: "Только упоминания",
};

function levelOption(value: NotificationLevel, description: string): NotificationOption<NotificationLevel> {
  const Icon = { all: BellRing, participating: UserRound, mentions: AtSign }[value];
  return { value, label: translate(LABELS[value]), description, Icon };
}

export function chatNotificationOptions({
  isStreamThread,
  includeInherit,
  inheritedMode,
}: {
  isStreamThread: boolean;
  includeInherit: boolean;
  /** Null while it is not known. */
  inheritedMode: NotificationLevel | null;
}): NotificationOption[] {
  const unknown = isStreamThread ? "Наследовать настройку команды" : "Наследовать общую настройку";
  const inherit: NotificationOption = {
    value: "inherit",
    label: isStreamThread ? translate("Как у команды") : translate("По умолчанию"),
    description: inheritedMode
      ? translate("Сейчас: {{mode}}", { mode: translate(LABELS[inheritedMode]) })
      : translate(unknown),
    Icon: UsersRound,
  };
  return [
    ...(includeInherit ? [inherit] : []),
    levelOption("all", translate("Пуш на каждое сообщение в чате")),
    ...(isStreamThread ? [levelOption("participating", translate("Только если вы участник чата"))] : []),
    levelOption("mentions", translate("Только когда вас @упомянули")),
  ];
}

/** On phones in fewer words. */
export const streamNotificationOptions = (isShort: boolean): NotificationOption<NotificationLevel>[] => [
  levelOption(
    "all",
    translate(isShort ? "Уведомления на каждый чат" : "Уведомления на каждый чат в команде"),
  ),
  levelOption(
    "participating",
    translate(isShort ? "Чаты, где вы участник" : "По умолчанию — чаты, где вы участник"),
  ),
  {
    ...levelOption(
      "mentions",
      translate(isShort ? "Только когда вас @упомянули" : "Только когда вас @упомянули в тексте"),
    ),
    isQuiet: true,
  },
];

export const systemChatNotificationOptions = (): NotificationOption[] => [
  {
    value: "all",
    label: translate("Все уведомления"),
    description: translate("Пуш на каждое уведомление платформы"),
    Icon: BellRing,
  },
  {
    value: "mentions",
    label: translate("Только важные"),
    description: translate("Только критичные — например, вход в аккаунт с чужого устройства"),
    Icon: ShieldAlert,
  },
];

/** A mute writes a level too: the one that holds already. */
export function muteRequestLevel({
  ownType,
  acceptsParticipating,
  streamType,
}: {
  ownType: unknown;
  /** Chats of streams do. */
  acceptsParticipating: boolean;
  streamType: unknown;
}): NotificationMode {
  if (!acceptsParticipating) return ownType === "MENTIONS" ? "MENTIONS" : "ALL";
  return [ownType, streamType].find(isNotificationMode) ?? "PARTICIPATING";
}

export function streamNotificationErrorText(error: unknown): string {
  if (isUnavailableMode(error)) {
    return translate("Этот режим уведомлений недоступен для данной команды");
  }
  return translate(
    isAccessLostError(error)
      ? "Команда недоступна или у вас нет к ней доступа"
      : "Не удалось изменить уведомления команды",
  );
}

export function chatNotificationErrorText(error: unknown, otherwise: string): string {
  if (extractErrorCode(error) === "INVALID_MUTED_UNTIL") {
    return translate("Это время уже прошло — выберите другое");
  }
  if (isUnavailableMode(error)) return translate("Этот режим уведомлений недоступен для данного чата");
  return translate(isAccessLostError(error) ? "Чат недоступен или у вас нет к нему доступа" : otherwise);
}

const isUnavailableMode = (error: unknown) => error instanceof ApiError && error.status === 422;
