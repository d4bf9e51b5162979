import { createContext } from "react";
import type { DocLinkRef } from "@/entities/documents/links";
import type { DocumentPlace } from "@/entities/documents/listApi";
import type { MentionResolver } from "@/entities/messages/mentionIdentity";
import type { toggleTaskInText } from "./messageTree";

export interface CitationTarget extends DocLinkRef {
  /** The beginning of the quoted text, to find the place by. */
  searchText: string;
  home?: DocumentPlace;
}

/** What the parts of a text need from its surroundings. The drawing of a text is kept, so it holds none of this. */
export interface MarkdownSurroundings {
  mentionResolver?: MentionResolver;
  documentNameById?: ReadonlyMap<string, string>;
  /** The chat that the documents of the text belong to, if not this one. Null: one that nobody knows. */
  documentHome?: DocumentPlace | null;
  onOpenDocument?: (documentId: string, home?: DocumentPlace) => void;
  onOpenDocumentCitation?: (target: CitationTarget) => void;
  onOpenRelationThread?: (threadId: string) => void;
  onOpenChannelRelationThread?: (channelId: string, threadId: string) => void;
  /** Gets what changes the text along: it needs the parser, which came with the boxes and may not be had later. */
  onToggleTaskItem?: (index: number, toggleTask: typeof toggleTaskInText) => void;
}

export const MarkdownContext = createContext<MarkdownSurroundings>({});
