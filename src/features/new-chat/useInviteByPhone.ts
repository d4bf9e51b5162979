import { useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import { invitePhone } from "@/entities/contacts/phoneBook";
import { isAbortError } from "@/shared/lib/async/abort";
import { extractErrorCode } from "@/shared/lib/http/errors";
import { failureText } from "@/shared/lib/http/failureText";
import { translate } from "@/shared/lib/i18n/translate";
import { appToast } from "@/shared/lib/toast";
import { openPersonalChat } from "./openPersonalChat";

const ERRORS: ReadonlyMap<string | null, string> = new Map([
  ["INVITE_LIMIT_EXCEEDED", "Сегодня приглашений больше нет — лимит 50 в сутки. Попробуйте завтра."],
  [
    "PHONE_NOT_IN_CONTACTS",
    "Номера нет в вашей телефонной книге — обновите контакты в мобильном приложении.",
  ],
  ["CANNOT_INVITE_SELF", "Это ваш собственный номер."],
  ["UNSUPPORTED_PHONE_COUNTRY_CODE", "Страна этого номера пока не поддерживается."],
  ["INVALID_PHONE", "Номер в неподдерживаемом формате."],
]);

function phoneInviteErrorText(error: unknown): string {
  const text = ERRORS.get(extractErrorCode(error));
  return text ? translate(text) : failureText(error, translate("Не удалось пригласить — попробуйте ещё раз"));
}

/** Asks somebody of the phone book into the service, and opens the chat with him. */
export function useInviteByPhone() {
  const client = useQueryClient();
  const [pendingPhone, setPendingPhone] = useState<string | null>(null);
  const [invitedPhones, setInvitedPhones] = useState<ReadonlySet<string>>(new Set());

  /** Whether the person was invited. */
  const invite = async (phone: string): Promise<boolean> => {
    if (pendingPhone !== null) return false;
    setPendingPhone(phone);
    try {
      const userId = await invitePhone(client, phone);
      setInvitedPhones((phones) => new Set([...phones, phone]));
      await openPersonalChat(client, userId);
      return true;
    } catch (error) {
      if (!isAbortError(error)) appToast.error(phoneInviteErrorText(error));
      return false;
    } finally {
      setPendingPhone(null);
    }
  };
  return { pendingPhone, invitedPhones, invite };
}
