import type { QueryClient } from "@tanstack/react-query";
import type { StoreApi } from "zustand/vanilla";
import type { Audience, ComposerAttachment } from "@/entities/drafts/records";
import { unlistedMention } from "@/entities/messages/mentionIdentity";
import type { MissingFile, ReplyQuote, ThreadMessage } from "@/entities/messages/records";
import type { ThreadData } from "@/features/conversation/threadData";
import type { MentionedTextStore } from "@/features/text-input/mentionedText";
import type { OfferPeople } from "@/features/text-input/typedName";
import type { MentionSources } from "@/features/text-input/useMentionSources";

/** What stands in the composer beside its text, and how far its use has come. */
export interface ComposerState {
  replyToId: string | null;
  /** The part of the answered message that is meant. */
  quote: ReplyQuote | null;
  audience: Audience;
  attached: ComposerAttachment[];
  /** Too large to outlive the page that they were attached in: they have to be attached again. */
  missing: readonly MissingFile[];
  /** The message whose text is being corrected, as it was at the beginning. */
  edited: ThreadMessage | null;
  /** The timeline does it and takes the wish back. */
  shouldScrollToBottom: boolean;
  isAttachMenuOpen: boolean;
  attachType: ComposerAttachment["type"] | null;
}

/** What a composer asks for anew each time, as the screen around it changes. */
export interface ComposerSurroundings {
  client: QueryClient;
  thread: Pick<StoreApi<ThreadData>, "getState">;
  /** Missing until its field is there. */
  sources?: MentionSources;
  onCreateDocument?: () => void;
}

/** What the parts of one composer share. */
export interface ComposerCore {
  /** The `conversationKey` of the two ids. */
  readonly key: string;
  readonly teamId: string;
  readonly threadId: string;
  readonly state: StoreApi<ComposerState>;
  /** As they were when its chat was last drawn. */
  around: ComposerSurroundings;
  /** "left": another composer will stand in its place. */
  life: "open" | "closed" | "left";
  /** One for all composers of a person: it also reaches those that were left before they signed out. */
  readonly session: { isOver: boolean };
}

export const EMPTY: ComposerState = {
  replyToId: null,
  quote: null,
  audience: { all: false, auto: false },
  attached: [],
  missing: [],
  edited: null,
  shouldScrollToBottom: false,
  isAttachMenuOpen: false,
  attachType: null,
};

export const threadOf = ({ around }: ComposerCore): ThreadData => around.thread.getState();

export const mentionResolverOf =
  (core: ComposerCore): MentionSources["resolveMention"] =>
  (entityType, id) =>
    core.around.sources?.resolveMention(entityType, id) ?? unlistedMention(entityType, id);

export const offerPeopleOf =
  (core: ComposerCore): OfferPeople =>
  (query) =>
    threadOf(core).lacks?.has("mentions") ? [] : (core.around.sources?.getUserMentionCandidates(query) ?? []);

export const serialize = ({ around }: ComposerCore, text: MentionedTextStore) =>
  text.serialize((id) => around.sources?.isDigitalUserId(id) ?? false);
