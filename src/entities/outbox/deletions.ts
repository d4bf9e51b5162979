import { exactId, number, oneOf, type Parsed, record, text } from "@/shared/lib/wire/record";
import { PAGE_ID, showPageLife } from "./pageLife";
import { storeRecords } from "./storedRecords";

const LIFE_MS = 7 * 86_400_000;

/** A message that is gone from the screen, and not yet from the service. */
export type Deletion = Parsed<typeof parseDeletion>;
const parseDeletion = record({
  messageId: exactId("messageId"),
  /** Empty in the personal space. */
  teamId: text("teamId"),
  threadId: exactId("threadId"),
  streamId: exactId("streamId").orNull,
  /** Missing outside of workspaces. */
  resource: oneOf("thread", "chat", "bridge_dialog")("resource").optional,
  createdAt: number("createdAt"),
  /** The page that sees to it. While that one lives, no other does. */
  page: text("page"),
});

const stored = storeRecords("qlo-deletions-v1:", LIFE_MS, parseDeletion);

export const { list: listDeletions, remove: forgetDeletion } = stored;

/** From here on it outlives this page, which sees to it. */
export function keepDeletion(deletion: Omit<Deletion, "createdAt" | "page">): void {
  showPageLife();
  stored.write(deletion.messageId, { ...deletion, createdAt: Date.now(), page: PAGE_ID });
}
