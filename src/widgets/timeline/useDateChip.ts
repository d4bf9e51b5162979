import { useCallback, useEffect, useRef, useState } from "react";

const HIDE_MS = 1200;

/** The day in view, shown while one scrolls. */
export function useDateChip() {
  const [chip, setChip] = useState<{ day: number | null; isShown: boolean }>({ day: null, isShown: false });
  const hiding = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(hiding.current), []);

  const hide = useCallback(() => setChip((now) => (now.isShown ? { ...now, isShown: false } : now)), []);
  const showDay = useCallback(
    (time: number | null) => {
      const day = time === null ? null : new Date(time).setHours(0, 0, 0, 0);
      setChip((now) => (now.isShown && now.day === day ? now : { day, isShown: true }));
      clearTimeout(hiding.current);
      hiding.current = setTimeout(hide, HIDE_MS);
    },
    [hide],
  );
  return { ...chip, showDay, hide };
}
