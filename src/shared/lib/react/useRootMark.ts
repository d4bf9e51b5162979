import { useLayoutEffect } from "react";

/**
 * Marks the whole page for styles far from what is shown here. With `:has()` the browser would look through the page
 * and style its root anew for each message.
 */
export function useRootMark(name: `data-${string}`, isOn = true): void {
  useLayoutEffect(() => {
    if (!isOn) return;
    const root = document.documentElement;
    root.setAttribute(name, "");
    return () => root.removeAttribute(name);
  }, [name, isOn]);
}
