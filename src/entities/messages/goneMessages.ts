import { create } from "zustand";

/**
 * Messages that were deleted since the page was opened: a reply has nowhere to lead to. Services may name all that were
 * deleted in a month, so the set is not copied for each.
 */
const useGoneMessages = create(() => ({ ids: new Set<string>() }));

export const useIsMessageGone = (id: string | null | undefined) =>
  useGoneMessages(({ ids }) => ids.has(id ?? ""));

/** What `read` gives while the message is gone; asked again whenever another one goes or comes back. */
export const useWhileMessageGone = <Value>(id: string | undefined, read: () => Value): Value | undefined =>
  useGoneMessages(({ ids }) => (ids.has(id ?? "") ? read() : undefined));

export const isMessageGone = (id: string) => useGoneMessages.getState().ids.has(id);

export function noteMessageGone(id: string): void {
  const { ids } = useGoneMessages.getState();
  if (!ids.has(id)) useGoneMessages.setState({ ids: ids.add(id) });
}

/** A deletion can be undone. */
export function noteMessageBack(id: string): void {
  const { ids } = useGoneMessages.getState();
  if (ids.delete(id)) useGoneMessages.setState({ ids });
}
