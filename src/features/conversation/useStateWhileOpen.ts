import { useState } from "react";
import { useThreadStore } from "./threadData";

const states = new WeakMap<object, Map<string, unknown>>();

/** For rows, which leave the page when they scroll away: it lasts until the conversation is left. */
export function useStateWhileOpen<T>(key: string, initial: T): [T, (next: T) => void] {
  const conversation = useThreadStore();
  const kept = states.get(conversation) ?? new Map<string, unknown>();
  states.set(conversation, kept);
  const [state, setState] = useState(kept.has(key) ? (kept.get(key) as T) : initial);
  return [
    state,
    (next) => {
      kept.set(key, next);
      setState(() => next);
    },
  ];
}
