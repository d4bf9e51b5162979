import { useShallow } from "zustand/react/shallow";

/** The earlier list or object, while its content is the same. */
export const useSame = <T>(value: T): T => useShallow((same: T) => same)(value);
