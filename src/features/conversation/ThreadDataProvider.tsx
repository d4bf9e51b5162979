import { type ReactNode, useCallback, useMemo } from "react";
import { useThreadContacts } from "@/entities/contacts/queries";
import { filterMessagesByScopeStream } from "@/entities/messages/scope";
import { useStreamStatusesQuery } from "@/entities/streams/queries";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import type { TeamOverviewSnapshot } from "@/entities/team-overview/records";
import { findRow } from "@/entities/team-overview/rows";
import { useThreadDetailsQuery } from "@/entities/threads/queries";
import { useThreadDetailsTopic } from "@/entities/threads/realtime";
import { useThreadNeighbourRelations } from "@/features/relations/useThreadNeighbourRelations";
import { useThreadRelations } from "@/features/relations/useThreadRelations";
import { offers } from "@/shared/config/contours";
import type { ThreadResource } from "@/shared/lib/addresses/threadPaths";
import { useSame } from "@/shared/lib/react/useSame";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import { useTeamTokenQuery } from "@/shared/lib/session/useTeamTokenQuery";
import { useThreadResourceTabs } from "./sharedContent";
import { type ThreadData, ThreadDataScope } from "./threadData";
import { toThreadSummary } from "./threadSummary";
import { useThreadAccessRegainedRefresh, useThreadLostAccessCleanup } from "./useLostThread";
import { useShownMessages } from "./useShownMessages";
import { useStreamThreadUpdates } from "./useStreamThreadUpdates";
import { useThreadAccess, useThreadPermissionSet } from "./useThreadAccess";
import { useThreadBoardReadSync } from "./useThreadBoardReadSync";
import { useThreadMessagesQuery } from "./useThreadMessagesQuery";
import { useThreadParticipants } from "./useThreadParticipants";

type Id = string;

interface ThreadDataOptions {
  teamId: string | null | undefined;
  threadId: Id | null | undefined;
  streamId?: Id | null;
  enabled?: boolean;
  resource?: ThreadResource;
}

/** Loads a conversation of a workspace for everything below. */
export function ThreadDataProvider({ children, ...options }: ThreadDataOptions & { children: ReactNode }) {
  const surroundings = useSurroundings(options);
  useThreadBoardReadSync(options);
  return <WithMessages {...surroundings}>{children}</WithMessages>;
}

interface Surroundings {
  /** All but its messages. */
  data: Omit<ThreadData, "messages" | "act">;
  canReadMessages: boolean;
}

/** Apart from what surrounds them: that isn't drawn again for each message. */
function WithMessages({ data, canReadMessages, children }: Surroundings & { children: ReactNode }) {
  const { teamId, threadId, streamId, resource } = data.place;
  const query = useThreadMessagesQuery(teamId, threadId, { enabled: canReadMessages, streamId, resource });
  const { viewerId } = query.messages;
  const streams = data.about.details?.streams;
  const scoped = useMemo(
    () => filterMessagesByScopeStream(query.rows, streams, viewerId),
    [query.rows, streams, viewerId],
  );
  const list = useShownMessages(scoped, viewerId);
  const messages = useSame({ ...query.messages, list });
  return <ThreadDataScope value={useSame({ ...data, messages, act: query.act })}>{children}</ThreadDataScope>;
}

function useSurroundings({
  teamId,
  threadId,
  streamId,
  enabled = true,
  resource = "thread",
}: ThreadDataOptions): Surroundings {
  const isActive = enabled && Boolean(teamId && threadId);
  const activeTeam = isActive ? teamId : null;
  const detailsQuery = useThreadDetailsQuery(activeTeam, threadId, { streamId, resource });
  const { data: details = null, error, isLoading } = detailsQuery;

  const access = useThreadAccess({ teamId: activeTeam, threadId, details, propStreamId: streamId });
  const { resolvedStreamId, isGuest, isDenied } = access;
  useThreadLostAccessCleanup({ teamId, threadId, streamId, detailsError: error });
  useThreadAccessRegainedRefresh({ teamId, threadId, hasDetails: details !== null, detailsError: error });

  const isReady = isActive && access.canAccess;
  const permissions = useThreadPermissionSet({ teamId, resolvedStreamId, isAccessReady: isReady, isGuest });
  const { canViewDocuments, canViewContacts, canViewRelations } = permissions;

  const hasOwnRelations = offers("relationNeighbours");
  const relationsOptions = {
    teamId,
    threadId,
    resolvedStreamId,
    canViewRelations: canViewRelations && resource !== "chat",
    isReady,
  };
  const neighbours = useThreadNeighbourRelations({ ...relationsOptions, enabled: hasOwnRelations });
  const listed = useThreadRelations({
    ...relationsOptions,
    details,
    canViewRelations: relationsOptions.canViewRelations && !hasOwnRelations,
  });
  const people = useThreadParticipants({ teamId, threadId, details, resource, streamId });
  const content = useThreadResourceTabs({
    teamId,
    threadId,
    details,
    isReady,
    canViewDocuments,
    resource,
    streamId: resolvedStreamId,
  });
  const contacts = useThreadContacts({
    teamId,
    threadId,
    canViewContacts: isReady && canViewContacts,
    threadDetails: details,
  });

  // A guest is not in the stream: neither its topics nor its statuses are open to him.
  const isInStream = isReady && !isGuest;
  const streamStatuses = useStreamStatusesQuery(teamId, resolvedStreamId, { enabled: isInStream }).data;
  const teamToken = useTeamTokenQuery(activeTeam ?? undefined).data;
  useThreadDetailsTopic({
    teamId: teamId ?? "",
    threadId: isReady ? threadId : null,
    token: teamToken,
    resource,
    streamId: resolvedStreamId,
  });
  useStreamThreadUpdates({
    teamId,
    teamToken,
    threadId,
    streamId: resolvedStreamId,
    enabled: isInStream,
    canViewDocuments,
  });

  // The viewer is in the chats of his own list: their messages needn't wait for the details.
  const isListed = useCallback(
    ({ chats }: TeamOverviewSnapshot) => findRow(chats, threadId) !== undefined,
    [threadId],
  );
  const isOwnChat = useTeamOverviewSelect(activeTeam, isListed).data === true && !error;

  const place = useSame({
    teamId: teamId ?? "",
    threadId: threadId ?? "0",
    streamId: resolvedStreamId ?? null,
    resource,
  });
  const summary = useMemo(
    () => toThreadSummary(place, details, streamStatuses),
    [place, details, streamStatuses],
  );
  const reload = useStableCallback(() => void detailsQuery.refetch());

  const data = useSame<Surroundings["data"]>({
    place,
    about: useSame({ ...summary, details, isLoading, error, reload, isGuest, isDenied }),
    permissions,
    people,
    relations: hasOwnRelations ? neighbours : listed,
    content,
    contacts: useSame({
      list: contacts.contacts,
      isLoading: contacts.isContactsLoading,
      error: contacts.contactsError,
      reload: contacts.onRetryContacts,
    }),
  });
  return { data, canReadMessages: isReady || isOwnChat };
}
