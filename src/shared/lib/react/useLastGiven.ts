import { useState } from "react";

/** For a dialog that still shows what it was about while it closes. */
export function useLastGiven<T extends object>(value: T | null): T | null {
  const [last, setLast] = useState(value);
  if (value && value !== last) setLast(value);
  return value ?? last;
}
