import { useCallback, useEffect, useEffectEvent, useMemo, useState } from "react";
import { declineIncomingCall, resendDeclines } from "@/entities/call-invites/declines";
import { latestRing, useIncomingCallRingStore } from "@/entities/call-invites/ringStore";
import { useActiveCall } from "@/entities/calls/activeCall";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import type { TeamOverviewSnapshot } from "@/entities/team-overview/records";
import type { CallInvite } from "@/shared/lib/callWindow/callInvite";
import { onCallWindowMessage } from "@/shared/lib/callWindow/channel";
import { closeIncomingCallWindow, openIncomingCallWindow } from "@/shared/lib/callWindow/incomingWindow";
import { getLiveCallWindow } from "@/shared/lib/callWindow/mainWindow";
import { isCallWindowMode } from "@/shared/lib/callWindow/mode";
import { isDesktopApp } from "@/shared/lib/desktop/bridge";
import { diagnosticsLog } from "@/shared/lib/diagnostics/breadcrumbs";
import { useSameSelection } from "@/shared/lib/react/useSame";
import { startRingtone, stopRingtone } from "@/shared/lib/sounds/ringtone";
import { answerIncomingCall } from "./answerCall";
import { IncomingCallCard } from "./IncomingCallCard";
import {
  canSilenceRing,
  classifyIncomingCall,
  conversationOfInvite,
  type IncomingCallKind,
  ringPlanFor,
} from "./ringRules";
import { useIncomingInvites } from "./useIncomingInvites";

const GROUP_CARD_MS = 15_000;

/** Rings when somebody calls the user, whatever page he is on. */
export function IncomingCalls({ teamId }: { teamId: string | null }) {
  const [passed, setPassed] = useState<readonly CallInvite[]>([]);
  const invite = useIncomingCallRingStore((calls) => latestRing(calls, passed));
  // Whoever has gone to another workspace while it rings must still hear that the caller has hung up.
  const ringing = useIncomingCallRingStore(
    useSameSelection((calls) => [...calls.ringing.values()].map((ring) => ring.teamId)),
  );
  useEffect(() => void resendDeclines(), []);
  return (
    <>
      {[...new Set([teamId, ...ringing])].map((id) => id && <Invitations key={id} teamId={id} />)}
      {invite && (
        <IncomingCall
          key={invite.inviteId ?? invite.callId}
          invite={invite}
          onPass={() => setPassed([...passed, invite])}
        />
      )}
    </>
  );
}

function Invitations({ teamId }: { teamId: string }) {
  useIncomingInvites(teamId);
  return null;
}

function IncomingCall({ invite: sent, onPass }: { invite: CallInvite; onPass: () => void }) {
  const { callId, teamId } = sent;
  const look = useCallback((overview: TeamOverviewSnapshot) => conversationOfInvite(overview, sent), [sent]);
  const { name, isDirectChat, isMuted = false } = useTeamOverviewSelect(teamId, look).data ?? {};
  const isBusy = useActiveCall(sent) !== null;
  const isAnswering = useIncomingCallRingStore(({ answering }) => answering.has(callId));
  const [isSilenced, setSilenced] = useState(false);
  const kind = classifyIncomingCall(sent, { isDirectChat, isBusy, isMuted });
  const invite = useMemo(() => ({ ...sent, title: sent.title || (name ?? "") }), [sent, name]);

  const isQuiet = isSilenced || isAnswering;
  useRingtone(kind, isQuiet);
  const answer = () => void answerIncomingCall(invite);
  const decline = () => {
    stopRingtone();
    void declineIncomingCall(sent);
  };
  const isInWindow = useRingingWindow({ invite, isBusy, answer, decline });
  usePassing(kind.kind === "group" && !isInWindow, onPass);
  if (isInWindow) return null;
  return (
    <IncomingCallCard
      invite={invite}
      isAnswering={isAnswering}
      kind={kind.kind}
      isRinging={!isQuiet && ringPlanFor(kind) !== null}
      onSilence={canSilenceRing(kind) && !isQuiet ? () => setSilenced(true) : undefined}
      onAnswer={answer}
      onDecline={decline}
    />
  );
}

function useRingtone({ kind, isMuted }: IncomingCallKind, isQuiet: boolean): void {
  useEffect(() => {
    const plan = isQuiet ? null : ringPlanFor({ kind, isMuted });
    if (!plan) return;
    if (!startRingtone(plan)) diagnosticsLog.realtime("ringtone_muted");
    return stopRingtone;
  }, [kind, isMuted, isQuiet]);
}

/** Whoever doesn't come into a group's call sees no card all the time that others are called. */
function usePassing(passes: boolean, onPass: () => void): void {
  const pass = useEffectEvent(onPass);
  useEffect(() => {
    if (!passes) return;
    const timer = setTimeout(() => pass(), GROUP_CARD_MS);
    return () => clearTimeout(timer);
  }, [passes]);
}

interface RingingWindowOptions {
  invite: CallInvite;
  isBusy: boolean;
  answer: () => void;
  decline: () => void;
}

/** The desktop application rings in a small window of its own, unless the user is in a call. */
function useRingingWindow({ invite, isBusy, answer, decline }: RingingWindowOptions): boolean {
  const [isShown, setShown] = useState(false);
  const open = useEffectEvent(() => {
    const mayOpen = isDesktopApp() && isCallWindowMode() && !isBusy && !getLiveCallWindow();
    return mayOpen && openIncomingCallWindow(invite);
  });
  const choose = useEffectEvent((choice: "incoming-answer" | "incoming-decline") => {
    closeIncomingCallWindow();
    if (choice === "incoming-answer") answer();
    else decline();
  });
  const { callId } = invite;
  useEffect(() => {
    const isOpen = open();
    setShown(isOpen);
    if (!isOpen) return;
    const stop = onCallWindowMessage(["incoming-answer", "incoming-decline"], (message) => {
      if (message.callId === callId) choose(message.type);
    });
    return () => {
      stop();
      closeIncomingCallWindow();
    };
  }, [callId]);
  return isShown;
}
