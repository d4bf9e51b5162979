/*
 * Declines an incoming call so that the answer survives a lost network or a closed page. The
 * decline is stored first, then sent, and leaves storage when the service has taken it or refused
 * it for good; `resendDeclines` sends what is left.
 */
import { getCallEntry } from "@/entities/calls/changes";
import type { CallInvite } from "@/shared/lib/callWindow/callInvite";
import { isAuthExpiredError, isDeadTeamTokenError, isRetryableError } from "@/shared/lib/session/errors";
import { readLocalJson, writeLocalJson } from "@/shared/lib/storage/localStore";
import { parseList } from "@/shared/lib/wire/fields";
import { filledText, type Parsed, record, text } from "@/shared/lib/wire/record";
import { declineCall } from "./api";
import { finishRing } from "./ringStore";

const KEY = "qlo.pendingCallDeclines";

type PendingDecline = Parsed<typeof parseDecline>;
const parseDecline = record({
  teamId: text("teamId"),
  threadId: text("threadId"),
  callId: filledText("callId"),
  streamId: text("streamId").orNull,
});

const readDeclines = () => parseList(readLocalJson(KEY), parseDecline);

/** Where the service is answered. */
export function placeOfInvite({ teamId, threadId, contour, streamId }: CallInvite) {
  // The invite's own stream comes first, then that of the known call entry, then none.
  const stream = streamId ?? getCallEntry({ teamId, threadId })?.streamId ?? null;
  // The calls of a chat aren't told of under its stream.
  return { teamId, threadId, streamId: contour === "chat" ? null : stream };
}

/** The call stops ringing at once. Until the service has taken or refused the decline, each start sends it again. */
export function declineIncomingCall(invite: CallInvite): Promise<void> {
  const { callId } = invite;
  finishRing(callId);
  const decline = { ...placeOfInvite(invite), callId };
  // Declining the same call twice leaves one entry, the newest.
  const others = readDeclines().filter((other) => other.callId !== callId);
  // Written before sending: if the page closes midway, the decline is still there.
  writeLocalJson(KEY, [...others, decline]);
  return sendDecline(decline);
}

export async function resendDeclines(): Promise<void> {
  await Promise.all(readDeclines().map(sendDecline));
}

async function sendDecline({ callId, ...place }: PendingDecline): Promise<void> {
  try {
    await declineCall(place, callId);
  } catch (error) {
    const mayPass = isRetryableError(error) && !isDeadTeamTokenError(error);
    // Kept for the next start if a retry may help or the user must sign in again. Other errors
    // fall through to the removal, or the entry would be sent forever.
    if (mayPass || isAuthExpiredError(error)) return;
  }
  // The list is read anew after the wait, as other declines may have been added or removed
  // meanwhile; writing back an earlier copy would undo that.
  writeLocalJson(
    KEY,
    readDeclines().filter((other) => other.callId !== callId),
  );
}
