import { useCallback, useMemo, useState } from "react";

const CLOSED = {
  participants: false,
  status: false,
  deadline: false,
  relations: false,
  contactCreate: false,
  contactEdit: false,
};

type ThreadModal = keyof typeof CLOSED;

export interface ThreadModals {
  modals: Readonly<Record<ThreadModal, boolean>>;
  openModal: (name: ThreadModal) => void;
  closeModal: (name: ThreadModal) => void;
}

/** Which dialogs of a conversation are open; another conversation closes them. */
export function useThreadModals(threadId: string | number | null | undefined): ThreadModals {
  const [shown, setShown] = useState({ threadId, modals: CLOSED });
  const modals = shown.threadId === threadId ? shown.modals : CLOSED;

  const change = useCallback(
    (name: ThreadModal, isOpen: boolean) =>
      setShown((now) => {
        const current = now.threadId === threadId ? now.modals : CLOSED;
        return current[name] === isOpen ? now : { threadId, modals: { ...current, [name]: isOpen } };
      }),
    [threadId],
  );
  const openModal = useCallback((name: ThreadModal) => change(name, true), [change]);
  const closeModal = useCallback((name: ThreadModal) => change(name, false), [change]);
  return useMemo(() => ({ modals, openModal, closeModal }), [modals, openModal, closeModal]);
}
