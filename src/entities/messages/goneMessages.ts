import { create } from "zustand";

/** Messages that were deleted since the page was opened: a reply has nowhere to lead to. */
const useGoneMessages = create<Record<string, boolean>>()(() => ({}));

export const useIsMessageGone = (id: string | null | undefined) =>
  useGoneMessages((gone) => gone[id ?? ""] ?? false);

export const isMessageGone = (id: string) => useGoneMessages.getState()[id] ?? false;

export function noteMessageGone(id: string): void {
  useGoneMessages.setState({ [id]: true });
}

/** A deletion can be undone. */
export function noteMessageBack(id: string): void {
  if (useGoneMessages.getState()[id]) useGoneMessages.setState({ [id]: false });
}
