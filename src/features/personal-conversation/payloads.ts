import { parseUserThreadMessageAdded, type UserThreadMessage } from "@/entities/messages/payloads";
import { asRecord } from "@/shared/lib/wire/fields";
import { id, memberId, record, whole } from "@/shared/lib/wire/record";

/** Some events put all they say into a record inside. */
const unwrap = (payload: unknown) => {
  const wire = asRecord(payload);
  return wire && !("thread_id" in wire) && !("id" in wire) ? asRecord(wire.data) : wire;
};

const parseChatRef = record({ chatId: id("thread_id", "id") });
export const readChatId = (payload: unknown): string | null => parseChatRef(unwrap(payload))?.chatId ?? null;

const parseMemberChange = record({
  chatId: id("thread_id", "id"),
  userId: whole(({ user }) => memberId("id", "uuid").take(asRecord(user) ?? {})),
});
export const readMemberChange = (payload: unknown) => parseMemberChange(unwrap(payload));

/** A chat's row with its last message, or the message alone. */
export function readAddedMessage(payload: unknown): UserThreadMessage | null {
  const wire = asRecord(payload);
  const message = asRecord(wire?.last_message) ?? asRecord(wire?.message);
  return parseUserThreadMessageAdded({
    thread_id: wire?.thread_id ?? wire?.id,
    // When it was written may stand beside it.
    message: message && { created_date: wire?.created_date, ...message },
  });
}
