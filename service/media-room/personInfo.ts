import {
  ParticipantInfo,
  ParticipantInfo_Kind,
  ParticipantInfo_State,
  type TrackInfo,
} from "@livekit/protocol";
import type { RoomPerson } from "./rooms.ts";

const KINDS = {
  standard: ParticipantInfo_Kind.STANDARD,
  phone: ParticipantInfo_Kind.SIP,
  agent: ParticipantInfo_Kind.AGENT,
  recorder: ParticipantInfo_Kind.EGRESS,
};

interface Presence {
  sid: string;
  state: ParticipantInfo_State;
  tracks: TrackInfo[];
  joinedAt: number;
  isPublisher: boolean;
}

export function personInfo(
  { attributes = {}, identity, kind = "standard", name }: RoomPerson,
  { joinedAt, ...presence }: Presence,
): ParticipantInfo {
  return new ParticipantInfo({
    identity,
    name,
    attributes,
    kind: KINDS[kind],
    ...presence,
    joinedAt: BigInt(Math.floor(joinedAt / 1000)),
    joinedAtMs: BigInt(joinedAt),
    permission: { canPublish: true, canSubscribe: true, canPublishData: true },
  });
}

/** Somebody without a browser. */
export const seatedInfo = (
  person: RoomPerson,
  state: ParticipantInfo_State = ParticipantInfo_State.ACTIVE,
): ParticipantInfo =>
  personInfo(person, { sid: `PA_${person.identity}`, state, tracks: [], joinedAt: 0, isPublisher: false });
