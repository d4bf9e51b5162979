import { useRef, useState } from "react";

/**
 * Whoever writes is led to the end of the conversation, and all before it counts as read. The mentions of him that he has
 * not seen on this visit are kept here until they come into view.
 */
export function useSkippedMentions() {
  const [skipped, setSkipped] = useState<readonly string[]>([]);
  /** Nothing may be reported as read meanwhile: the service would no longer know which they are. */
  const [isSkipping, setSkipping] = useState(false);
  const seen = useRef(new Set<string>()).current;

  const skip = async (findUnread: () => Promise<readonly string[]>) => {
    setSkipping(true);
    const unread = await findUnread();
    setSkipped((now) => [...new Set([...now, ...unread])].filter((id) => !seen.has(id)));
    setSkipping(false);
  };
  const noteSeen = (ids: readonly string[]) => {
    for (const id of ids) seen.add(id);
    if (skipped.some((id) => seen.has(id))) setSkipped(skipped.filter((id) => !seen.has(id)));
  };
  return { skipped, isSkipping, skip, seen, noteSeen };
}
