import { registerResetStep } from "@/shared/lib/session/resetSteps";
import { asRecord } from "@/shared/lib/wire/fields";
import { number, type Parsed, record, text } from "@/shared/lib/wire/record";

/** On a slow line the service tells of them when their words were long changed, deleted or sent. */
const LIFE_MS = 60_000;

type SavedDraft = Parsed<typeof parseSavedDraft>;
const parseSavedDraft = record({
  /** A `conversationKey`. */
  key: text("key"),
  text: text("text"),
  replyToId: text("replyToId").optional,
  at: number("at"),
});

let saved: SavedDraft[] = [];
registerResetStep(() => {
  saved = [];
});

function note(draft: SavedDraft): void {
  saved = [...saved.filter(({ at }) => at > Date.now() - LIFE_MS), draft];
}

const channel = typeof BroadcastChannel === "undefined" ? null : new BroadcastChannel("qlo_saved_drafts");
channel?.addEventListener("message", ({ data }) => {
  const wire = asRecord(data);
  const draft = wire && parseSavedDraft(wire);
  if (draft) note(draft);
});

/** Right before the service is told: it tells all windows of this browser. */
export function noteSavedDraft(key: string, text: string, replyToId: string | undefined): void {
  const draft = { key, text, ...(replyToId && { replyToId }), at: Date.now() };
  note(draft);
  channel?.postMessage(draft);
}

/** Whether a window of this browser has lately told the service of this draft: then it is no news from another device. */
export const wasSavedHere = (key: string, text: string, replyToId: string | undefined): boolean =>
  saved.some(
    (draft) =>
      draft.key === key &&
      draft.text === text &&
      draft.replyToId === replyToId &&
      draft.at > Date.now() - LIFE_MS,
  );
