import { useEffect, useRef } from "react";

const ROW = "[data-key]";

/**
 * More rows are drawn than can be seen, and the Tab key would go to their very edge, or on from a row that was scrolled
 * away, taking the view along. It comes to the nearest message in view instead. The ref is for the view.
 */
export function useEnterInView() {
  const ref = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const redirect = ({ target: from, relatedTarget: to }: FocusEvent) => {
      const list = ref.current;
      if (!(from instanceof Element && to instanceof Element && list?.contains(to))) return;
      const view = list.getBoundingClientRect();
      const isInView = (element: Element | null) => {
        const box = element?.getBoundingClientRect();
        return box !== undefined && box.bottom > view.top && box.top < view.bottom;
      };
      if (isInView(to) || (list.contains(from) && isInView(from.closest(ROW)))) return;
      const stops = [...list.querySelectorAll<HTMLElement>("[data-message-stop]")].filter(isInView);
      stops.at(to.getBoundingClientRect().top < view.top ? 0 : -1)?.focus();
    };
    // When the focus has arrived, the browser has scrolled already.
    document.addEventListener("focusout", redirect);
    return () => document.removeEventListener("focusout", redirect);
  }, []);
  return ref;
}
