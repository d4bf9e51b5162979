import { useQueryClient } from "@tanstack/react-query";
import { type FormEvent, useMemo, useState } from "react";
import { emitOnboardingEvent } from "@/entities/onboarding/store";
import { useStreamAccess } from "@/entities/streams/access";
import { useStreamMemberIds, useStreamStatusesQuery, withStreamPeople } from "@/entities/streams/queries";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import type { TeamMember } from "@/entities/team-overview/records";
import { selectTeamUsers } from "@/entities/team-overview/selectors";
import { useNewcomers } from "@/entities/team-overview/useNewcomers";
import { useViewerIn } from "@/entities/team-overview/viewerIn";
import { streamAudience, UNRESTRICTED_AUDIENCE } from "@/features/chat-members/useChatInviteAudience";
import type { Choice } from "@/features/choose-people/choices";
import { offers } from "@/shared/config/contours";
import { isAbortError } from "@/shared/lib/async/abort";
import { telemetry } from "@/shared/lib/diagnostics/telemetry";
import { combineLocalDateTime } from "@/shared/lib/format/dates";
import { typeIntoNewChat } from "@/shared/lib/hotkeys/strayTyping";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { navigateViaShell } from "@/shared/lib/routes/appNavigationStore";
import { streamChatPath } from "@/shared/lib/routes/paths";
import { appToast } from "@/shared/lib/toast";
import { createStreamThread, newThreadErrorText } from "./createStreamThread";

export const MAX_TITLE_LENGTH = 255;
/** The chat is late only when its day is over. */
const END_OF_DAY = "23:59";
const NOBODY: TeamMember[] = [];

export interface NewStreamChatFormProps {
  teamId: string;
  streamId: string;
  isCreating: boolean;
  onCreatingChange: (isCreating: boolean) => void;
  onClose: () => void;
}

export type NewStreamChatForm = ReturnType<typeof useNewStreamChatForm>;

/** What is entered for a new chat of a stream, wide or on a phone, and how it is made of that. */
export function useNewStreamChatForm({
  teamId,
  streamId,
  isCreating,
  onCreatingChange,
  onClose,
}: NewStreamChatFormProps) {
  const { t } = useI18n();
  const client = useQueryClient();
  const viewerId = useViewerIn(teamId);
  const [title, setTitle] = useState("");
  const [chosenStatusId, setStatusId] = useState<string | null>(null);
  const [chosenResponsibleId, setResponsibleId] = useState<string | null>(null);
  const [chosenParticipants, setParticipants] = useState<readonly Choice[]>([]);
  const [deadline, setDeadline] = useState<number | null>(null);

  const statuses = useStreamStatusesQuery(teamId, streamId)
    .data?.filter(({ enabled }) => enabled)
    .sort((a, b) => a.position - b.position);
  const status = statuses?.find(({ id }) => id === chosenStatusId) ?? statuses?.[0];

  const { isStreamAdmin } = useStreamAccess(teamId, streamId);
  const isScoped = offers("streamRoutes");
  const memberIds = useStreamMemberIds(teamId, streamId, { enabled: isScoped });
  const audience = useMemo(
    () => (isScoped ? streamAudience(memberIds, isStreamAdmin) : UNRESTRICTED_AUDIENCE),
    [isScoped, memberIds, isStreamAdmin],
  );
  useNewcomers(teamId);
  const members = useTeamOverviewSelect(teamId, selectTeamUsers).data ?? NOBODY;
  const people = withStreamPeople(members, audience.streamPeople);
  // Whoever was chosen may have left the stream since.
  const participants = chosenParticipants.filter(({ id }) => audience.allowsUser(id));
  const strangers = participants.filter(({ id }) => !people.some((person) => person.id === id));
  const candidates = [...people.filter(({ id }) => audience.allowsUser(id)), ...strangers].map(
    ({ id, name, avatarUrl = null }): Choice => ({
      kind: "user",
      id,
      name,
      avatarUrl,
      note: audience.isOutsider(id) ? t("гость") : undefined,
    }),
  );
  // A guest may have been taken out again.
  const responsible = candidates.find(({ id }) => id === chosenResponsibleId) ?? null;

  const submit = async (event: FormEvent) => {
    event.preventDefault();
    if (!title.trim() || isCreating) return;
    onCreatingChange(true);
    try {
      const creating = createStreamThread(client, { teamId, streamId }, viewerId, {
        title: title.trim(),
        statusId: status?.id ?? null,
        responsibleId: responsible?.id ?? null,
        participantIds: participants.map(({ id }) => id),
        deadline,
      });
      const path = await typeIntoNewChat(
        creating.then((threadId) => {
          emitOnboardingEvent(teamId, "thread_created", { streamId, threadId });
          emitOnboardingEvent(teamId, "thread_named", { streamId, threadId });
          return streamChatPath(streamId, threadId);
        }),
      );
      onClose();
      navigateViaShell(path, teamId);
    } catch (error) {
      if (isAbortError(error)) return;
      const text = newThreadErrorText(error);
      if (text === null) telemetry.captureException(error);
      appToast.error(text ?? t("Не удалось создать чат"));
    } finally {
      onCreatingChange(false);
    }
  };

  return {
    title,
    setTitle,
    isTitled: title.trim() !== "",
    isBegun:
      title !== "" ||
      chosenStatusId !== null ||
      responsible !== null ||
      participants.length > 0 ||
      deadline !== null,
    statuses,
    status,
    setStatusId,
    /** Who may answer for the chat, the viewer too. */
    candidates,
    responsible,
    setResponsibleId,
    participants,
    setParticipants,
    viewerId,
    people,
    audience,
    /** While it isn't known yet who is in the stream. */
    loadingText: isScoped && !memberIds ? t("Загружаем участников команды") : undefined,
    deadline,
    /** Takes what a date field gives. */
    setDeadlineDay: (day: string) => setDeadline(combineLocalDateTime(day, END_OF_DAY)),
    submit,
  };
}
