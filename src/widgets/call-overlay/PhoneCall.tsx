import { useQueryClient } from "@tanstack/react-query";
import { useEffect, useEffectEvent, useLayoutEffect, useRef } from "react";
import { getCallEntry, setCallExpanded } from "@/entities/calls/changes";
import { useViewerIn } from "@/entities/team-overview/viewerIn";
import { beginCall } from "@/features/call-session/beginCall";
import type { CallConversation } from "@/features/call-session/callSession";
import { explainDisconnect } from "@/features/call-session/hearCallNotice";
import { openFromCall } from "@/features/call-session/openFromCall";
import { closePhoneCall, forgetNextCall, usePhoneCallStore } from "@/features/call-session/phoneCall";
import { useAfterCall } from "@/features/call-session/useAfterCall";
import { useCallSession } from "@/features/call-session/useCallSession";
import { useOwnAudioKeys } from "@/features/call-session/useOwnAudioKeys";
import { useRemoteMuteRequests } from "@/shared/lib/call-media/useRemoteMuteRequests";
import { Sheet, SheetContent } from "@/shared/ui/Sheet";
import { CallStage } from "@/widgets/call-stage/CallStage";

interface PhoneCallProps {
  place: CallConversation;
  /** The user has left, and only hears how it ends. */
  isOver: boolean;
}

/** A call in the app's own window: it covers the app, or goes on behind it. */
export default function PhoneCall({ place, isOver }: PhoneCallProps) {
  const client = useQueryClient();
  const { threadId, teamId, isSilent } = place;
  const viewerId = useViewerIn(teamId) ?? "";
  const session = useCallSession({
    place,
    viewerId,
    onServerDisconnect(why, ended) {
      // He sits at the other device now.
      if (why === "duplicate-identity") forgetNextCall();
      closePhoneCall(ended);
      void explainDisconnect(why, ended);
    },
  });
  const { callSession, isCallConnected } = session;
  useLayoutEffect(() => usePhoneCallStore.setState({ session }), [session]);
  useRemoteMuteRequests(isCallConnected);
  useOwnAudioKeys(session, viewerId);

  const leaving = useRef(Promise.resolve());
  const join = useEffectEvent(async () => {
    await beginCall(session, { threadId, teamId, viewerId, isSilent });
    // The user may have left on the way in, and called again.
    const isWanted = usePhoneCallStore.getState().place === place;
    if (isWanted && !getCallEntry(place)?.isConnected) closePhoneCall(place);
  });
  useEffect(() => {
    void leaving.current.then(() => {
      void join();
      setCallExpanded(place, true);
    });
  }, [place]);
  useAfterCall(place, isCallConnected, {
    onLost: () => !isOver && void join(),
    onOver: () => closePhoneCall(place),
  });

  const leave = () => {
    closePhoneCall(place);
    leaving.current = session.leaveCall();
  };
  const collapse = () => {
    if (isCallConnected) setCallExpanded(place, false);
    // Whoever is not in yet has thought better of it.
    else leave();
  };
  // The call may end while he joins it, and begin anew with him: then nobody has shown or hidden it yet.
  const isExpanded = callSession?.isExpanded ?? callSession !== undefined;
  return (
    <Sheet open={!isOver && isExpanded} onOpenChange={(isOpen) => !isOpen && collapse()}>
      <SheetContent
        side="bottom"
        showCloseButton={false}
        aria-label={place.title}
        className="h-dvh gap-0 border-0 bg-background"
      >
        <CallStage
          session={session}
          viewerId={viewerId}
          place={place}
          onLeave={leave}
          onCollapse={collapse}
          onOpen={(request) => {
            collapse();
            openFromCall(client, request);
          }}
        />
      </SheetContent>
    </Sheet>
  );
}
