import { createThread, type NewThread } from "@/entities/threads/api";
import { findNew, makeOnce } from "@/shared/lib/http/makeOnce";
import { getStreamThreadsForTeam } from "./api";

const NEWEST = { sort_field: "created_date", sort_type: "DESC", limit: 20 } as const;

/** Gives the new chat, which may hold no more than its id. When the answer is lost it is found among the newest. */
export async function createThreadOnce(teamId: string, thread: NewThread): Promise<object | null> {
  const listNewest = async () =>
    (await getStreamThreadsForTeam(teamId, thread.stream_id, NEWEST)).data.threads;
  const before = await listNewest().catch(() => null);
  const find = findNew(before, listNewest, ({ title }) => title === thread.title);
  return makeOnce(
    () => createThread(teamId, thread),
    async () => {
      const found = await find();
      return found && { id: found.id };
    },
  );
}
