import type { QueryClient } from "@tanstack/react-query";
import { listOutbox, sendsItself } from "@/entities/outbox/outboxRecords";
import { followAtEachVisit } from "@/entities/outbox/pageLife";
import { placeKey, recoverFromOutbox } from "@/entities/outbox/unsentMessages";
import { sendWaiting } from "@/features/send-message/sendInTurn";
import { placeOf } from "@/features/send-message/sendTo";
import { adapterOf } from "./adapterOf";

/** What waits for its writer stays where it is until he opens its chat, in whichever window. */
export const takeUpMessages = (client: QueryClient): (() => void) =>
  followAtEachVisit((signal) => {
    const left = new Map(
      listOutbox()
        .filter(sendsItself)
        .map((record) => [placeKey(record), record]),
    );
    for (const { teamId, threadId, way } of left.values()) {
      const adapter = adapterOf({ teamId, resource: way?.resource });
      const place = placeOf(client, adapter, { teamId, threadId, streamId: way?.streamId ?? null });
      recoverFromOutbox(place, signal, () => void sendWaiting(place.scope), sendsItself);
    }
  });
