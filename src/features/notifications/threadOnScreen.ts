import { personalThreadKey } from "@/entities/personal-chats/threadKey";
import { parsePersonalChatRoute, parseThreadRoute, routeSegments } from "@/shared/lib/routes/parsers";
import { normalizeWireId } from "@/shared/lib/wire/wireId";

/** The conversation that this window's address shows. */
export function threadOnScreen(path = location.pathname): string | null {
  const [kind, chatId, ...rest] = routeSegments(path);
  if (kind === "chats" && rest.length === 0) return normalizeWireId(chatId);
  const personalId = parsePersonalChatRoute(path);
  return personalId ? personalThreadKey(personalId) : (parseThreadRoute(path)?.threadId ?? null);
}
