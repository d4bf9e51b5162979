import { toFieldText } from "@/entities/messages/text";
import { ASSISTANT_FRAME_LIMITS } from "@/widgets/app-frame/assistantMessages";

/** What an assistant adds to a text: as much as still fits. Nothing of what was written is ever cut. */
export function assistantAddition(written: string, given: string): string {
  const added = (written && "\n") + toFieldText(given);
  return added.slice(0, Math.max(0, ASSISTANT_FRAME_LIMITS.maxTextLength - written.length));
}
