/*
 * Translates an address of the client into the record that tells an app what is on the screen.
 * Team addresses are tried first, then personal chats, then the remaining sections, and the first
 * match decides. Without a workspace or a match the answer is null.
 */
import {
  isRouteId,
  parsePersonalChatRoute,
  parseStreamLocation,
  routeSegments,
} from "@/shared/lib/routes/parsers";

/** What the user looks at, in the words that apps know. */
export type AppFrameContext = { team_id: string } & (
  | { view: "thread"; stream_id: string; thread_id: string }
  | { view: "thread"; channel_id: string; thread_id: string }
  | { view: "stream"; stream_id: string }
  | { view: "channel"; channel_id: string }
  | { view: "chat"; chat_id: string }
);

export function appContextFromPath(path: string, teamId: string | null): AppFrameContext | null {
  if (!teamId) return null;
  const team_id = teamId;
  const stream = parseStreamLocation(path);
  if (stream) {
    const { streamId: stream_id, threadId } = stream;
    // A team address without a proper id ends here and isn't tried as one of the routes below.
    if (!isRouteId(stream_id)) return null;
    return threadId && isRouteId(threadId)
      ? { team_id, view: "thread", stream_id, thread_id: threadId }
      : { team_id, view: "stream", stream_id };
  }
  const personalChat = parsePersonalChatRoute(path);
  if (personalChat) return { team_id, view: "chat", chat_id: personalChat };
  const [section, id = "", threadId = ""] = routeSegments(path);
  if (!isRouteId(id)) return null;
  if (section === "chats" || section === "rooms") return { team_id, view: "chat", chat_id: id };
  if (section !== "channels") return null;
  // In "/channels/3/settings" the third part is no id, so the view is the channel and not a
  // thread.
  return isRouteId(threadId)
    ? { team_id, view: "thread", channel_id: id, thread_id: threadId }
    : { team_id, view: "channel", channel_id: id };
}
