import { useState } from "react";
import { translate } from "@/shared/lib/i18n/translate";
import { type ForwardStatus, retryForward, useForwardStatuses } from "./forwardInto";
import { type ForwardTarget, forwardTargetKey } from "./forwardTargets";

/** Sends one thing to several targets, and says how far each is. */
export interface TargetSender<Subject> {
  /** By `forwardTargetKey`. */
  states: ReadonlyMap<string, ForwardStatus>;
  start(subject: Subject, targets: readonly ForwardTarget[]): void;
  retry(subject: Subject, target: ForwardTarget): void;
  reset(): void;
}

/** With client ids the messages are in the outbox; before that they are being made, which may fail. */
type Sending = { clientIds: readonly string[] } | { clientIds: null; error: string | null };

const NO_IDS: readonly string[] = [];
const sendErrorText = () => translate("Не удалось отправить");

/** `send` gives the client ids of what it has put into the outbox. */
export function useTargetSender<Subject>(
  send: (subject: Subject, target: ForwardTarget) => readonly string[] | Promise<readonly string[]>,
  errorText: (error: unknown) => string = sendErrorText,
): TargetSender<Subject> {
  const [sendings, setSendings] = useState<ReadonlyMap<string, Sending>>(new Map());
  const statuses = useForwardStatuses([...sendings.values()].map(({ clientIds }) => clientIds ?? NO_IDS));

  const run = async (subject: Subject, target: ForwardTarget) => {
    const key = forwardTargetKey(target);
    setSendings((known) => new Map(known).set(key, { clientIds: null, error: null }));
    // By then another thing may be on its way to others.
    const note = (sending: Sending) =>
      setSendings((known) => (known.has(key) ? new Map(known).set(key, sending) : known));
    try {
      note({ clientIds: await send(subject, target) });
    } catch (error) {
      note({ clientIds: null, error: errorText(error) });
    }
  };
  return {
    states: new Map(
      [...sendings].map(([key, sending], index) => [key, statusOf(sending, statuses[index])] as const),
    ),
    start(subject, targets) {
      for (const target of targets) void run(subject, target);
    },
    retry(subject, target) {
      const clientIds = sendings.get(forwardTargetKey(target))?.clientIds;
      void (clientIds ? retryForward(clientIds) : run(subject, target));
    },
    reset: () => setSendings(new Map()),
  };
}

function statusOf(sending: Sending, sent: ForwardStatus | undefined): ForwardStatus {
  if (sending.clientIds) return sent ?? { phase: "pending" };
  if (sending.error !== null) return { phase: "error", error: sending.error };
  return { phase: "forwarding", doneSources: 0, totalSources: 1 };
}
