import { addressOf, keepChange } from "@/entities/outbox/messageChanges";
import type { UnsentMessage } from "@/entities/outbox/unsentMessages";
import { loadAfterStart } from "@/shared/lib/react/afterStart";

const sending = loadAfterStart(() => import("./sendWithdrawal"));

/** For one that is given up: a request for it may have arrived all the same, or still do. Then the message goes. */
export function withdrawMessage({ place, clientId, sentAfter, params }: UnsentMessage): void {
  const { adapter, scope } = place;
  // Bridges and channels know no client ids.
  const canBeFound = adapter.resource !== undefined || !scope.teamId;
  // An app has already done what an answer to a card asks for.
  if (!sentAfter || !canBeFound || params.type) return;
  const change = keepChange({
    ...addressOf(place),
    kind: "withdrawal",
    messageId: clientId,
    text: "",
    replaced: [],
  });
  // Without that part the next page sends it.
  sending.load().then(
    ({ sendWithdrawal }) => sendWithdrawal(place, change),
    () => {},
  );
}
