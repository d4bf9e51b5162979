/*
 * Plays the visitor of a channel, who can write, ring or rename the thread. A request finds the
 * channel and its thread, then hands the deed to the channel functions of the data layer; only a
 * message answers with something, its id.
 */
import { renameChannelThread, ringChannel, writeToChannel } from "../data/changes/channels.ts";
import { channelVisitor } from "../data/views/channels.ts";
import { idOf } from "../server/patterns.ts";
import { type Call, Refusal, type Route, route } from "../server/route.ts";
import { needText, readChoice } from "./input.ts";

const DEEDS = ["message", "ring", "rename"] as const;

/** What a visitor of a channel does in his thread. */
function visit({ world, params, body }: Call): unknown {
  const channel = world.channels.get(idOf(world, params.channel ?? ""));
  // The thread is looked up by the path's text as it stands, while the channel's name goes through
  // `idOf` first.
  const thread = channel?.threads.get(params.thread ?? "");
  if (!channel || !thread) throw new Refusal(404, "CHANNEL_THREAD_NOT_FOUND");
  switch (readChoice(body, "do", DEEDS)) {
    case "message": {
      // The author is derived from the thread, so the message counts as the visitor's.
      const author = channelVisitor(thread);
      return { id: writeToChannel(world, channel, thread, needText(body, "text"), { author }).id };
    }
    case "ring":
      ringChannel(world, channel, thread);
      return undefined;
    case "rename":
      renameChannelThread(world, channel, thread, needText(body, "title"));
      return undefined;
    default:
      throw new Refusal(400, "INVALID_CONTROL", { message: `"do" must be one of ${DEEDS.join(", ")}` });
  }
}

export const channelSituations: Route[] = [route("POST", "/channels/:channel/:thread", visit)];
