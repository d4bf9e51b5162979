import { type RefObject, useEffect, useEffectEvent } from "react";
import {
  type DocumentCitationRequest,
  subscribeCitationRequests,
  takeCitationRequest,
} from "@/entities/drafts/handovers";
import type { ComposerValue } from "@/features/conversation/composerValue";
import { useThreadInfo } from "@/features/conversation/threadContexts";
import { citationBlock } from "./citationBlock";

interface CitationRequestsProps {
  composer: ComposerValue;
  field: RefObject<HTMLTextAreaElement | null>;
}

/** Takes what was quoted from a document for this conversation, also before it was opened. */
export default function CitationRequests({ composer, field }: CitationRequestsProps): null {
  const { id, teamId = "" } = useThreadInfo().thread;

  const insert = useEffectEvent((request: DocumentCitationRequest) => {
    const block = citationBlock(request);
    if (!block) return;
    const { composerText, setComposerText, replaceComposerRange } = composer;
    const element = field.current;
    if (element && element === document.activeElement) {
      const { selectionStart, selectionEnd } = element;
      // As below, mentions become plain words.
      setComposerText(composerText);
      replaceComposerRange(selectionStart, selectionEnd, block, element);
    } else {
      setComposerText([composerText.trimEnd(), block].filter(Boolean).join("\n\n"));
    }
  });

  useEffect(() => {
    if (!teamId) return;
    const take = () => {
      const request = takeCitationRequest(teamId, id);
      if (request) insert(request);
    };
    take();
    return subscribeCitationRequests(take);
  }, [teamId, id]);
  return null;
}
