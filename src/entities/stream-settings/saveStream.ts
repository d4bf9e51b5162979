import type { QueryClient } from "@tanstack/react-query";
import { createStream, updateStream } from "@/entities/streams/api";
import { type StreamKey, streamCache } from "@/entities/streams/cache";
import { fetchTeamOverview } from "@/entities/team-overview/api";
import { teamOverviewCache } from "@/entities/team-overview/cache";
import { mediaUrlIfSent } from "@/shared/lib/safeUrl";
import { buildStreamCreateBody, buildStreamPatchBody } from "./bodies";
import { readStreamSettings, type StreamSettings } from "./records";
import { isNameTaken } from "./texts";

/**
 * Gives the id of the new stream. `knownIds`: the streams that were there before the first try. The answer to that one
 * may have been lost, and then the name is taken by the very stream that it made.
 */
export async function createStreamFrom(
  client: QueryClient,
  teamId: string,
  settings: StreamSettings,
  knownIds: ReadonlySet<string>,
): Promise<string> {
  const id = await createStream(teamId, buildStreamCreateBody(settings)).catch(async (error) => {
    const made = isNameTaken(error) && (await findOwnStream(teamId, settings.name, knownIds));
    if (!made) throw error;
    return made;
  });
  teamOverviewCache.refetchSoon(client, { teamId });
  return id;
}

async function findOwnStream(teamId: string, name: string, knownIds: ReadonlySet<string>) {
  const { streams } = await fetchTeamOverview(teamId);
  const isSameName = (title: string) => title.trim().toLowerCase() === name.toLowerCase();
  return streams.find(({ id, title, role }) => role === "OWNER" && isSameName(title) && !knownIds.has(id))
    ?.id;
}

/** Sends what differs from `newest`, and gives the settings as the service has them now. */
export async function updateStreamFrom(
  client: QueryClient,
  key: StreamKey,
  settings: StreamSettings,
  newest: StreamSettings,
): Promise<StreamSettings> {
  const stream = await updateStream(key.teamId, key.streamId, buildStreamPatchBody(settings, newest));
  // An answer that is on its way may be older than this one.
  await client.cancelQueries({ queryKey: streamCache.keys.single(key) });
  streamCache.applyStreamPatch(client, key, {
    ...stream,
    avatarUrl: mediaUrlIfSent(stream.avatarUrl) ?? null,
  });
  streamCache.refetchStreamWithDependentsSoon(client, key);
  return readStreamSettings(stream);
}
