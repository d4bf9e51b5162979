import { useEffect, useEffectEvent } from "react";
import type { joinCallAsGuest } from "@/entities/call-invites/api";
import { getCallEntry } from "@/entities/calls/changes";
import { beginCall } from "@/features/call-session/beginCall";
import type { CallConversation, CallDisconnect } from "@/features/call-session/callSession";
import { joinedCall } from "@/features/call-session/JoinedCall";
import { useAfterCall } from "@/features/call-session/useAfterCall";
import { useCallSession } from "@/features/call-session/useCallSession";
import { useRemoteMuteRequests } from "@/shared/lib/call-media/useRemoteMuteRequests";
import { CallStage } from "@/widgets/call-stage/CallStage";
import { type EntryChoice, enterAsChosen } from "@/widgets/call-stage/useOwnPreview";

export type GuestPass = Awaited<ReturnType<typeof joinCallAsGuest>>;

interface GuestCallProps {
  pass: GuestPass;
  choice: EntryChoice;
  title: string;
  onOver: (why?: CallDisconnect) => void;
  /** The guest has been told why. */
  onRefused: () => void;
}

export function GuestCall({ pass, choice, title, onOver, onRefused }: GuestCallProps) {
  const { guestId: viewerId, guestToken: token, wsBase, threadId, streamId, contour } = pass;
  const isChat = contour === "chat";
  const place: CallConversation = {
    // A guest belongs to no workspace, and may ask none for anything.
    teamId: "",
    threadId,
    title,
    kind: isChat ? "chat" : "thread",
    streamId: isChat ? null : streamId,
  };
  // Stands before the session, which takes the line to the service away with it.
  useEffect(() => () => void joinedCall({ teamId: "", threadId })?.leave(), [threadId]);
  const session = useCallSession({ place, viewerId, token, socketBase: wsBase, onServerDisconnect: onOver });
  const { isCallConnected } = session;
  useRemoteMuteRequests(isCallConnected);

  const join = useEffectEvent(async (wanted?: EntryChoice) => {
    const enter = () => beginCall(session, { threadId, teamId: "", viewerId });
    await (wanted ? enterAsChosen(enter, wanted) : enter());
    if (!getCallEntry(place)?.isConnected) onRefused();
  });
  useEffect(() => void join(choice), [choice]);

  // A page that the browser keeps comes back to the question, as one that is loaded anew does.
  const onPageGoes = useEffectEvent(() => onOver());
  useEffect(() => {
    const leave = () => onPageGoes();
    window.addEventListener("pagehide", leave);
    return () => window.removeEventListener("pagehide", leave);
  }, []);

  useAfterCall(place, isCallConnected, { onLost: () => void join(), onOver: () => onOver() });

  return (
    <CallStage
      session={session}
      viewerId={viewerId}
      place={place}
      isGuest
      onLeave={() => void session.leaveCall().then(() => onOver())}
    />
  );
}
