import { type TrackInfo, TrackType } from "@livekit/protocol";
import { PictureLossIndication, RtcpPayloadSpecificFeedback, type RtpPacket } from "werift";
import type { Participant } from "./Participant.ts";

/** A microphone, camera or screen that somebody lets the others hear or see. */
export class Track {
  /** Where it stands in its owner's offers, once it does. */
  mid: string | null = null;
  ssrc: number | null = null;

  constructor(
    readonly owner: Participant,
    /** The browser's own id of it. */
    readonly browserId: string,
    readonly info: TrackInfo,
  ) {}

  get kind(): "audio" | "video" {
    return this.info.type === TrackType.VIDEO ? "video" : "audio";
  }

  forward(packet: RtpPacket): void {
    // Extensions are numbered for the owner's connection, and mean something else in others.
    packet.header.extensions = [];
    for (const { wanted } of this.owner.room.participants) wanted.get(this)?.media.writeRtp(packet);
  }

  /** Whoever begins to look in the middle sees nothing before the next whole picture. */
  requestWholePicture(): void {
    if (!this.ssrc || this.kind === "audio") return;
    const feedback = new PictureLossIndication({ senderSsrc: 1, mediaSsrc: this.ssrc });
    const [transport] = this.owner.peer.dtlsTransports;
    void transport?.sendRtcp([new RtcpPayloadSpecificFeedback({ feedback })]);
  }
}
