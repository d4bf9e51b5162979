import {
  ClientConfigSetting,
  DisconnectReason,
  JoinResponse,
  LeaveRequest_Action,
  type ParticipantInfo,
  ParticipantInfo_State,
  Room as RoomInfo,
  SpeakerInfo,
} from "@livekit/protocol";
import { newMediaId } from "./mediaId.ts";
import type { Message, Participant } from "./Participant.ts";
import { seatedInfo } from "./personInfo.ts";
import type { RoomPerson } from "./rooms.ts";
import type { Track } from "./Track.ts";

/** Whoever is louder than this speaks (-35 dB). */
const SPEAKING_LEVEL = 10 ** (-35 / 20);
const SPEAKERS_EVERY_MS = 400;

/** Seconds. */
const PING = { pingInterval: 5, pingTimeout: 15 };

/** The browsers that are in one room together. It lasts as long as there are any. */
export class Room {
  readonly participants = new Set<Participant>();
  readonly #info: RoomInfo;
  readonly #speakers = setInterval(() => this.#tellSpeakers(), SPEAKERS_EVERY_MS);

  constructor(
    readonly name: string,
    readonly seated: () => RoomPerson[],
    readonly onGone: (participant: Participant, reason: DisconnectReason) => void,
  ) {
    const creationTime = BigInt(Math.floor(Date.now() / 1000));
    this.#info = new RoomInfo({ sid: newMediaId("RM"), name, creationTime });
  }

  tracks(sids: string[]): Track[] {
    return [...this.participants].flatMap(({ tracks }) => sids.flatMap((sid) => tracks.get(sid) ?? []));
  }

  add(newcomer: Participant): void {
    const { identity } = newcomer.person;
    const others = [...this.participants].filter(({ person }) => person.identity !== identity);
    const earlier = [...this.participants].filter(({ person }) => person.identity === identity);
    newcomer.send({
      case: "join",
      value: new JoinResponse({
        room: this.#info,
        participant: newcomer.info(),
        otherParticipants: [
          ...others.map((participant) => participant.info()),
          ...this.seated().map((person) => seatedInfo(person)),
        ],
        serverInfo: { version: "1.9.0", protocol: 18 },
        serverVersion: "1.9.0",
        ...PING,
        // Whoever loses the line joins anew.
        clientConfiguration: { resumeConnection: ClientConfigSetting.DISABLED },
      }),
    });
    this.participants.add(newcomer);
    for (const participant of earlier) this.remove(participant, DisconnectReason.DUPLICATE_IDENTITY);
    this.tellOthers(newcomer.info());
    if (!newcomer.wantsAll) return;
    for (const { tracks } of others) {
      for (const track of tracks.values()) if (track.mid !== null) newcomer.subscribe(track);
    }
  }

  remove(participant: Participant, reason: DisconnectReason): void {
    if (!this.participants.delete(participant)) return;
    if (reason !== DisconnectReason.CLIENT_INITIATED)
      participant.send({ case: "leave", value: { reason, action: LeaveRequest_Action.DISCONNECT } });
    const { peer, sid, socket, tracks } = participant;
    const info = participant.info(ParticipantInfo_State.DISCONNECTED);
    info.disconnectReason = reason;
    this.tellAll({ case: "speakersChanged", value: { speakers: [new SpeakerInfo({ sid })] } });
    this.tellOthers(info);
    for (const track of tracks.values()) this.#forget(track);
    void peer.close();
    socket.close(1000);
    if (this.participants.size === 0) clearInterval(this.#speakers);
    this.onGone(participant, reason);
  }

  tellAll(message: Message): void {
    for (const participant of this.participants) participant.send(message);
  }

  /** Not to the same person: he would take news of his earlier connection for his own. */
  tellOthers(info: ParticipantInfo): void {
    for (const participant of this.participants) {
      if (participant.person.identity === info.identity) continue;
      participant.send({ case: "update", value: { participants: [info] } });
    }
  }

  publish(track: Track): void {
    this.tellOthers(track.owner.info());
    for (const participant of this.participants) if (participant.wantsAll) participant.subscribe(track);
  }

  unpublish(track: Track): void {
    this.#forget(track);
    this.tellOthers(track.owner.info());
  }

  #forget(track: Track): void {
    for (const participant of this.participants) participant.unsubscribe(track);
  }

  #tellSpeakers(): void {
    const speakers: SpeakerInfo[] = [];
    for (const participant of this.participants) {
      const { isSpeaking: spoke, level, sid } = participant;
      participant.isSpeaking = level >= SPEAKING_LEVEL;
      // The level fades, or the speaker would flicker between words.
      participant.level /= 2;
      if (spoke || participant.isSpeaking)
        speakers.push(new SpeakerInfo({ sid, level, active: participant.isSpeaking }));
    }
    if (speakers.length > 0) this.tellAll({ case: "speakersChanged", value: { speakers } });
  }
}
