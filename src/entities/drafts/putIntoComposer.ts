import { registerResetStep } from "@/shared/lib/session/resetSteps";
import { isFilled, NO_DRAFT } from "./draftRules";
import type { ComposerAttachment, Draft, MentionEntity } from "./records";
import { readDraft, useThreadDraftsStore } from "./store";

interface Given extends Partial<Draft> {
  /** Part of what is being written: the text comes where the caret is, or behind the rest. */
  isPassage?: boolean;
}
type Words = Pick<Draft, "text" | "mentions">;

/** By `conversationKey`: they know more than what is stored of them. */
const composers = new Map<string, (given: Given) => void>();
/** Files wait here for a composer that isn't there yet. */
const waitingFiles = new Map<string, readonly ComposerAttachment[]>();
/** What was put there last, with all that stood above it. */
const putBefore = new Map<string, string>();

registerResetStep(() => {
  waitingFiles.clear();
  putBefore.clear();
});

/**
 * The one way into the composer of a conversation from elsewhere, whether it is open or not. It comes above what is
 * written there, and takes the place of nothing, unless it is a passage.
 */
export function putIntoComposer(key: string, given: Given): void {
  const composer = composers.get(key);
  if (composer) {
    composer(given);
    return;
  }
  if (given.files?.length) waitingFiles.set(key, [...(waitingFiles.get(key) ?? []), ...given.files]);
  const draft = readDraft(key) ?? NO_DRAFT;
  const { text = "", mentions = [], replyToId, quote, audience } = given;
  const written = { text: draft.text, mentions: draft.mentions ?? [] };
  const words = given.isPassage
    ? { ...written, text: putBehind(text, written.text) }
    : putAbove(key, { text, mentions }, written);
  const isAnswer = !draft.replyToId && replyToId;
  useThreadDraftsStore.getState().keepDraft(key, {
    ...draft,
    ...words,
    ...(isAnswer && { replyToId, ...(quote && { quote }) }),
    ...(!isFilled(draft) && audience && { audience }),
  });
}

/** The composer is there from now on, and takes what was put in by itself. */
export function attachComposer(key: string, take: (given: Given) => void): () => void {
  composers.set(key, take);
  const files = waitingFiles.get(key);
  waitingFiles.delete(key);
  if (files) take({ files });
  return () => void composers.delete(key);
}

/** Nothing was written behind what was put there. */
export const isAsPut = (key: string, text: string): boolean => text !== "" && putBefore.get(key) === text;

/** After an empty line. */
export const putBehind = (passage: string, written: string): string =>
  written.trim() ? `${written.trimEnd()}\n\n${passage}` : passage;

/** What was put there earlier stays above. */
export function putAbove(key: string, given: Words, written: Words) {
  if (!given.text) return { text: written.text, mentions: [...written.mentions] };
  const before = putBefore.get(key) ?? "";
  const isThere = written.text === before || written.text.startsWith(endLine(before));
  const top = before && isThere ? endLine(before) : "";
  const rest = written.text.slice(top.length);
  const put = top + given.text;
  putBefore.set(key, put);
  const text = rest ? endLine(put) + rest : put;
  const growth = text.length - written.text.length;
  const move = (by: number) => (mention: MentionEntity) => ({
    ...mention,
    start: mention.start + by,
    end: mention.end + by,
  });
  return {
    text,
    mentions: [
      ...written.mentions.filter(({ end }) => end <= top.length),
      ...given.mentions.map(move(top.length)),
      ...written.mentions.filter(({ start }) => start >= top.length).map(move(growth)),
    ],
  };
}

const endLine = (text: string) => (text.endsWith("\n") ? text : `${text}\n`);
