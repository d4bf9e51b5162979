import type { QueryClient } from "@tanstack/react-query";
import { boardThreadsCache } from "@/entities/streams/boardThreadsCache";
import { createThreadOnce } from "@/entities/streams/createThreadOnce";
import { createdThreadEchoesMembers, type ThreadPatch, updateThread } from "@/entities/threads/api";
import { ApiError } from "@/shared/lib/http/ApiError";
import { extractErrorCode } from "@/shared/lib/http/errors";
import { toldText } from "@/shared/lib/http/failureText";
import { translate } from "@/shared/lib/i18n/translate";
import { appToast } from "@/shared/lib/toast";
import { asRecord } from "@/shared/lib/wire/fields";
import type { MemberId } from "@/shared/lib/wire/ids";
import { normalizeWireId } from "@/shared/lib/wire/wireId";

export interface NewStreamThread {
  title: string;
  statusId: string | null;
  responsibleId: string | null;
  /** Besides the creator. */
  participantIds: MemberId[];
  deadline: number | null;
}

/** Gives the id of the new chat. */
export async function createStreamThread(
  client: QueryClient,
  { teamId, streamId }: { teamId: string; streamId: string },
  viewerId: MemberId | null,
  { title, statusId, responsibleId, participantIds, deadline }: NewStreamThread,
): Promise<string> {
  const thread = await createThreadOnce(teamId, {
    stream_id: streamId,
    title,
    relation_thread_ids: [],
    ...(statusId !== null && { status_id: statusId }),
    ...(responsibleId !== null && { responsible_user_id: responsibleId }),
    ...(participantIds.length > 0 && { user_ids: participantIds }),
  });
  const threadId = normalizeWireId(asRecord(thread)?.id);
  if (!thread || !threadId) throw new Error("The service made a chat without an id");

  const patch: ThreadPatch = {};
  if (!createdThreadEchoesMembers(thread)) {
    if (responsibleId !== null) patch.responsible_user_id = responsibleId;
    // Whoever isn't named leaves, the creator too.
    if (participantIds.length > 0 && viewerId !== null) patch.user_ids = [viewerId, ...participantIds];
  }
  if (deadline !== null) patch.deadline = deadline;
  if (Object.keys(patch).length > 0) {
    try {
      await updateThread(teamId, threadId, patch, { streamId });
    } catch (error) {
      // The chat is there: a second try from the same form would make another one.
      appToast.warning(
        newThreadErrorText(error) ?? translate("Чат создан, но сохранилось не всё — проверьте его детали"),
      );
    }
  }
  const queryKey = boardThreadsCache.keys.listPrefix({ view: "kanban", teamId, streamId });
  void client.invalidateQueries({ queryKey });
  return threadId;
}

const ERRORS: ReadonlyMap<string | null, string> = new Map([
  ["USER_NOT_IN_STREAM", "Этого человека нет в команде — пригласите его или попросите администратора"],
  ["TITLE_REQUIRED", "Название не может быть пустым"],
]);

/** Null for failures that say nothing to the user. */
export function newThreadErrorText(error: unknown): string | null {
  const text = error instanceof ApiError && ERRORS.get(extractErrorCode(error));
  return text ? translate(text) : toldText(error);
}
