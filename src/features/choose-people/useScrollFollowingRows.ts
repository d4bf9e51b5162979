import { useLayoutEffect, useRef } from "react";

/**
 * For a list of people. Its rows stay where they are on the screen when something comes or goes above it, as the names
 * of those who are ticked: the next click would hit another row. Another query begins at the top.
 */
export function useScrollFollowingRows(query: string) {
  const list = useRef<HTMLDivElement>(null);
  const last = useRef<{ query: string; top: number }>(null);
  useLayoutEffect(() => {
    // Behind another tab nothing has a place.
    if (!list.current || list.current.closest("[hidden]")) return;
    const top = list.current.offsetTop;
    if (last.current && query !== last.current.query) list.current.scrollTop = 0;
    else if (last.current && top !== last.current.top) list.current.scrollTop += top - last.current.top;
    last.current = { query, top };
  });
  return list;
}
