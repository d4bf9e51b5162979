import { hashKey } from "@tanstack/react-query";
import { threadMessagesCache } from "@/entities/message-pages/cache";
import type { UnsentMessage } from "@/entities/outbox/unsentMessages";
import { deleteMessage } from "./deleteMessage";
import { findSentMessage } from "./findSentMessage";

/** Of a message that was given up a request may have arrived all the same: then it goes as soon as it shows. */
export function takeBack({ place, clientId, attempt, params }: UnsentMessage): void {
  // An app has already done what such an answer asks for.
  if (!attempt || params.type) return;
  const list = hashKey(threadMessagesCache.keys.list(place.scope));
  const stop = place.client.getQueryCache().subscribe((event) => {
    if (event.type !== "updated" || event.action.type !== "success" || event.query.queryHash !== list) return;
    const sent = findSentMessage(place, clientId);
    if (!sent) return;
    stop();
    void deleteMessage(place, sent.id, (_text, { commit }) => void commit());
  });
}
