import type { ChannelChat } from "./records";

type CallState = "ringing" | "active";

interface ChatCall {
  channelId: string;
  threadId: string;
  linkedThreadId: string | null;
  state: CallState;
}

export interface CalledChat extends ChannelChat {
  callState?: CallState;
}

/** The chats of a channel with its calls. Whoever calls for the first time has a chat only afterwards, and stands first. */
export function addCallsToChats(
  chats: readonly ChannelChat[],
  calls: readonly ChatCall[],
): { chats: CalledChat[]; areAllListed: boolean } {
  const waiting = new Map(calls.map((call) => [call.threadId, call]));
  const listed = chats.map((chat): CalledChat => {
    // Calls know the ids in small letters.
    const call = waiting.get(chat.id.toLowerCase());
    if (!call) return chat;
    waiting.delete(call.threadId);
    return { ...chat, callState: call.state };
  });
  const strangers = [...waiting.values()].map(
    ({ threadId: id, linkedThreadId, state: callState }): CalledChat => ({
      id,
      linkedThreadId,
      callState,
      title: formatCallerId(id),
      last: null,
    }),
  );
  return { chats: [...strangers, ...listed], areAllListed: strangers.length === 0 };
}

/** As phone numbers are written, where it is one of the country's. */
export function formatCallerId(chatId: string): string {
  const [, code, first, second, third] =
    /^7(\d{3})(\d{3})(\d\d)(\d\d)$/.exec(chatId.replace(/\D/g, "")) ?? [];
  return code ? `+7 (${code}) ${first}-${second}-${third}` : chatId;
}
