import { createContext } from "react";
import { extractErrorCode } from "@/shared/lib/http/errors";
import { translate } from "@/shared/lib/i18n/translate";

/** Showing a message that was meant for one stream to everybody in the chat. */
export interface PublishForEveryone {
  canShare(scopeStreamId: string, isOwnMessage: boolean): boolean;
  /** Asks the viewer first. */
  request(messageId: string): void;
}

/** Null where nothing can be published. */
export const PublishForEveryoneContext = createContext<PublishForEveryone | null>(null);

const ERROR_TEXTS: ReadonlyMap<string | null, string> = new Map([
  ["MESSAGE_NOT_FOUND", "Сообщение недоступно — его удалили или скрыли."],
  ["ACCESS_DENIED", "Опубликовать для всех может автор или администратор команды сообщения."],
  ["THREAD_NOT_FOUND", "Чат недоступен — его удалили или скрыли."],
]);

export const publishForEveryoneErrorText = (error: unknown) =>
  translate(ERROR_TEXTS.get(extractErrorCode(error)) ?? "Не удалось опубликовать — повторите позже.");
