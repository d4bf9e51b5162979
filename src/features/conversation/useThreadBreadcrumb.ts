import { useStreamTitle } from "@/entities/streams/useStreamTitle";
import { useTeamsStore } from "@/entities/teams/store";
import { useThreadData, useThreadPermissions } from "./threadData";

/** Where the open chat stands: its workspace, its stream and its number there. Empty for chats that stand nowhere. */
export function useThreadBreadcrumb(): string {
  const { teamId, streamId, number, ...thread } = useThreadData(({ about }) => about);
  const { canViewThreadNumber } = useThreadPermissions();
  const teamName = useTeamsStore(({ list }) => list.find(({ id }) => id === teamId)?.name);
  const streamTitle = useStreamTitle(teamId, streamId);
  return [
    thread.teamName ?? teamName,
    thread.streamTitle ?? streamTitle,
    canViewThreadNumber && number && `#${number.replace(/^#/, "")}`,
  ]
    .filter(Boolean)
    .join(" · ");
}
