import { useCallback, useEffect, useRef, useState } from "react";

const HIDE_MS = 1200;

/** The day in view, shown while one scrolls. */
export function useDateChip() {
  const [chip, setChip] = useState<{ day: number | null; isShown: boolean }>({ day: null, isShown: false });
  const hiding = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(hiding.current), []);

  const showDay = useCallback((time: number | null) => {
    const day = time === null ? null : new Date(time).setHours(0, 0, 0, 0);
    setChip((now) => (now.isShown && now.day === day ? now : { day, isShown: true }));
    clearTimeout(hiding.current);
    hiding.current = setTimeout(() => setChip((now) => ({ ...now, isShown: false })), HIDE_MS);
  }, []);
  return { ...chip, showDay };
}
