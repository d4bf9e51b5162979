import { useRef, useState } from "react";
import { openTabAhead, showInTab } from "./bankTab";

/** The only way to a page of the bank: to pay, or to read a document. */
export function useBankTab() {
  const [busyId, setBusyId] = useState<string | null>(null);
  const isAsking = useRef(false);

  /**
   * To be called within the click. Null when the last call has no answer yet: a second click must not pay twice, and
   * the button is disabled too late to prevent it.
   */
  async function open<Answer>(
    id: string,
    ask: () => Promise<Answer>,
    urlOf: (answer: Answer) => string | null | undefined,
    paymentIdOf?: (answer: Answer) => string | undefined,
  ): Promise<Answer | null> {
    if (isAsking.current) return null;
    isAsking.current = true;
    setBusyId(id);
    const tab = openTabAhead();
    try {
      const answer = await ask();
      showInTab(urlOf(answer), tab, paymentIdOf?.(answer));
      return answer;
    } catch (error) {
      tab?.close();
      throw error;
    } finally {
      isAsking.current = false;
      setBusyId(null);
    }
  }
  return { busyId, open };
}
