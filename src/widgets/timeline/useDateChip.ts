import { useEffect, useState } from "react";
import { createStore, type StoreApi } from "zustand";

const HIDE_MS = 1200;

interface ShownDay {
  day: number | null;
  isShown: boolean;
}

/** The day in view, shown while one scrolls. Only what shows it is drawn again. */
export interface DateChip {
  shown: StoreApi<ShownDay>;
  showDay(time: number | null): void;
  hide(): void;
}

function createDateChip(): DateChip {
  const shown = createStore<ShownDay>(() => ({ day: null, isShown: false }));
  let hiding: ReturnType<typeof setTimeout> | undefined;
  const hide = () => {
    clearTimeout(hiding);
    if (shown.getState().isShown) shown.setState({ isShown: false });
  };
  return {
    shown,
    hide,
    showDay(time) {
      const day = time === null ? null : new Date(time).setHours(0, 0, 0, 0);
      clearTimeout(hiding);
      hiding = setTimeout(hide, HIDE_MS);
      const now = shown.getState();
      if (!now.isShown || now.day !== day) shown.setState({ day, isShown: true });
    },
  };
}

export function useDateChip(): DateChip {
  const [chip] = useState(createDateChip);
  useEffect(() => chip.hide, [chip]);
  return chip;
}
