import { useEffect, useRef } from "react";
import { wasLastInputKey } from "@/shared/lib/gestures/lastInput";

const ROW = "[data-key]";

/**
 * More rows are drawn than can be seen, and the Tab key would go to their very edge, or on from a row that was scrolled
 * away, taking the view along. It comes to the nearest message in view instead, and the view stays where it is. The ref
 * is for the view.
 */
export function useEnterInView() {
  const ref = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const redirect = ({ target: from, relatedTarget: to }: FocusEvent) => {
      const list = ref.current;
      if (!(from instanceof Element && to instanceof HTMLElement && list?.contains(to))) return;
      const view = list.getBoundingClientRect();
      const isInView = (element: Element | null) => {
        const box = element?.getBoundingClientRect();
        return box !== undefined && box.bottom > view.top && box.top < view.bottom;
      };
      const isWhole = (element: Element) => {
        const { top, bottom } = element.getBoundingClientRect();
        return top >= view.top && bottom <= view.bottom;
      };
      if (list.contains(from) && isInView(from.closest(ROW))) return;
      if (isInView(to)) {
        // Firefox would bring what is cut into the middle of the view. For a click nothing moves.
        if (wasLastInputKey() && !isWhole(to)) to.focus({ preventScroll: true });
        return;
      }
      const stops = [...list.querySelectorAll<HTMLElement>("[data-message-stop]")].filter(isInView);
      const whole = stops.filter(isWhole);
      (whole[0] ? whole : stops).at(to.getBoundingClientRect().top < view.top ? 0 : -1)?.focus();
    };
    // When the focus has arrived, the browser has scrolled already.
    document.addEventListener("focusout", redirect);
    return () => document.removeEventListener("focusout", redirect);
  }, []);
  return ref;
}
