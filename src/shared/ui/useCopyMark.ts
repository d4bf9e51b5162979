import { useState } from "react";
import { copyTextToClipboard } from "@/shared/lib/platform/copyTextToClipboard";
import { appToast } from "@/shared/lib/toast";

const MARK_MS = 1500;

/** Copies, and says for a moment that the text was copied. A failed copy shows nothing. */
export function useCopyMark(doneText?: string) {
  const [isCopied, setIsCopied] = useState(false);

  async function copy(text: string) {
    if (!(await copyTextToClipboard(text))) return;
    if (doneText) appToast.success(doneText);
    setIsCopied(true);
    setTimeout(() => setIsCopied(false), MARK_MS);
  }

  return { isCopied, copy };
}
