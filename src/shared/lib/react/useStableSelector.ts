import { useShallow } from "zustand/react/shallow";

/** For selectors that build a new list or object each time: equal content keeps the previous one. */
export const useStableSelector = useShallow;
