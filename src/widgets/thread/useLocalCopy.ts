import { type Dispatch, type SetStateAction, useState } from "react";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";

const NOTHING: never[] = [];

/** A list that can be changed before the service has confirmed the change; a new source replaces it. */
export function useLocalCopy<T>(source: T[] = NOTHING): [T[], Dispatch<SetStateAction<T[]>>] {
  const [changed, setChanged] = useState({ source, list: source });
  const change = useStableCallback((next: SetStateAction<T[]>) =>
    setChanged((now) => {
      const list = now.source === source ? now.list : source;
      return { source, list: typeof next === "function" ? next(list) : next };
    }),
  );
  return [changed.source === source ? changed.list : source, change];
}
