import type { QueryClient } from "@tanstack/react-query";
import { viewerIn } from "@/entities/team-overview/viewerIn";
import { getThread } from "@/entities/threads/api";
import { threadDetailsCache } from "@/entities/threads/cache";
import type { ThreadDetails } from "@/entities/threads/records";
import { isAbortError } from "@/shared/lib/async/abort";
import { translate } from "@/shared/lib/i18n/translate";
import { appToast } from "@/shared/lib/toast";
import type { MemberId } from "@/shared/lib/wire/ids";
import { toWireId } from "@/shared/lib/wire/wireId";
import { getStreamThreadsForTeam } from "./api";
import type { FilterCondition } from "./filtersSignature";
import { streamResourceQueryOptions } from "./queries";
import type { StreamStatus } from "./records";
import { findStartDateFieldId, readTimeValue } from "./startDateField";
import { collectThreads } from "./threadPages";

const DETAILS_FRESH_MS = 5000;
const STREAM_FRESH_MS = 60_000;
const MAX_CANDIDATES = 200;
const NOTICE_MS = 6000;
const MAX_NAMES = 3;

/** What a chat of a list and the details of one have in common. */
export interface PlannedThread {
  id: string;
  deadline?: number | null;
  status?: { id: string } | null;
  responsibleUser?: { id: string } | null;
  users: readonly { id: string }[];
  customFields?: readonly { fieldId: string; value?: unknown }[];
}

interface StreamPlan {
  startFieldId: string;
  statuses: readonly Pick<StreamStatus, "id" | "isDoneThreads">[];
}

/**
 * Warns when somebody in the chat is busy with another one of the stream at the same time. Only advice: nothing waits
 * for it, and no failure of it is told.
 */
export async function checkScheduleConflict(
  client: QueryClient,
  { teamId, streamId, threadId }: { teamId: string; streamId: string; threadId: string },
): Promise<void> {
  try {
    const thread = await client.fetchQuery({
      queryKey: threadDetailsCache.keys.details({ teamId, threadId, streamId }),
      queryFn: ({ signal }) => getThread(teamId, threadId, { streamId, signal }),
      staleTime: DETAILS_FRESH_MS,
    });
    const { customFields, statuses } = await client.fetchQuery({
      ...streamResourceQueryOptions(teamId, streamId),
      staleTime: STREAM_FRESH_MS,
    });
    const startFieldId = findStartDateFieldId(customFields);
    if (!thread || startFieldId === null) return;
    const plan = { startFieldId, statuses };
    const people = peopleOf(thread);
    if (!intervalOf(thread, plan) || people.length === 0) return;

    const filters = openChatsOf(people, plan);
    const { threads } = await collectThreads(
      (page) => getStreamThreadsForTeam(teamId, streamId, { filters, ...page }),
      MAX_CANDIDATES,
    );
    const busy = findScheduleConflicts(thread, threads, plan);
    if (busy.length === 0) return;
    appToast.warning(translate("Пересечение по времени"), {
      description: namesText(busy, thread, viewerIn(teamId)),
      duration: NOTICE_MS,
    });
  } catch (error) {
    if (!isAbortError(error)) console.warn("[scheduleConflict] check failed silently", error);
  }
}

/** Those of the chat's people who take part in another open chat that runs at the same time. */
export function findScheduleConflicts(
  thread: PlannedThread,
  others: readonly PlannedThread[],
  plan: StreamPlan,
): string[] {
  const own = intervalOf(thread, plan);
  if (!own) return [];
  const done = doneStatusesOf(plan);
  const busy = new Set(
    others
      .filter((other) => {
        const theirs = intervalOf(other, plan);
        const isOpen = other.id !== thread.id && !done.includes(other.status?.id ?? "");
        return isOpen && theirs && own.start < theirs.end && theirs.start < own.end;
      })
      .flatMap(peopleOf),
  );
  return peopleOf(thread).filter((id) => busy.has(id));
}

function intervalOf({ deadline: end, customFields }: PlannedThread, { startFieldId }: StreamPlan) {
  const start = readTimeValue(customFields?.find(({ fieldId }) => fieldId === startFieldId)?.value);
  return start !== null && end && start < end ? { start, end } : null;
}

function peopleOf({ responsibleUser, users }: PlannedThread): string[] {
  return [...new Set([...(responsibleUser ? [responsibleUser] : []), ...users].map(({ id }) => id))];
}

const doneStatusesOf = ({ statuses }: StreamPlan) =>
  statuses.flatMap(({ id, isDoneThreads }) => (isDoneThreads ? id : []));

function openChatsOf(people: string[], plan: StreamPlan): FilterCondition[] {
  const done = doneStatusesOf(plan);
  return [
    { field: "user_id", operation: "one of", values: people },
    { field: "deadline", operation: "gt", values: [0] },
    { field_custom_id: toWireId(plan.startFieldId), operation: "not eq", values: [""] },
    ...(done.length > 0 ? [{ field: "status", operation: "not one of", values: done }] : []),
  ];
}

/** "Вы, Анна, Глеб и ещё 2". */
function namesText(
  busy: string[],
  { users, responsibleUser }: ThreadDetails,
  viewerId: MemberId | null,
): string {
  const people = responsibleUser ? [...users, responsibleUser] : users;
  const names = busy
    .filter((id) => id !== viewerId)
    .map((id) => people.find((person) => person.id === id)?.name ?? `#${id}`);
  if (names.length < busy.length) names.unshift(translate("Вы"));
  const shown = names.slice(0, MAX_NAMES).join(", ");
  const rest = names.length - MAX_NAMES;
  return rest > 0 ? translate("{{names}} и ещё {{rest}}", { names: shown, rest }) : shown;
}
