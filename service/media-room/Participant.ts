/*
 * Holds the server's end of one browser's media connection: it answers signals and offers, takes
 * in the browser's tracks and sends it those of others. A track is announced by `addTrack`, gets
 * its place from a later offer and is then published to the room. In the other direction
 * `subscribe` puts a track into `wanted`, asks for an offer and lets `answer` give it a place
 * there. RTP packets go to the track whose source or place they name, and data packets go straight
 * to the other participants' channels. The server can't offer by itself, so changes to what is
 * sent wait for the browser's next offer.
 */
import {
  type AddTrackRequest,
  DataPacket,
  DisconnectReason,
  type ParticipantInfo,
  ParticipantInfo_State,
  type SessionDescription,
  type SignalRequest,
  SignalResponse,
  TrackInfo,
  TrackSource,
  TrackType,
} from "@livekit/protocol";
import {
  MediaStreamTrack,
  PictureLossIndication,
  type RTCDataChannel,
  type RTCRtpTransceiver,
  RtcpPayloadSpecificFeedback,
  type RtpPacket,
} from "werift";
import type { WebSocket } from "ws";
import { newMediaId } from "./mediaId.ts";
import { readOffer, type Section } from "./offer.ts";
import { openPeer } from "./peer.ts";
import { personInfo } from "./personInfo.ts";
import type { Room } from "./Room.ts";
import type { RoomPerson } from "./rooms.ts";
import { Track } from "./Track.ts";

/**
 * The case and value of a signal as the constructor of `SignalResponse` takes them.
 */
export type Message = NonNullable<ConstructorParameters<typeof SignalResponse>[0]>["message"];

/**
 * One track on its way to this browser: `media` is what the sender there is given, and null as
 * `transceiver` means that it still waits for a place.
 */
interface Outgoing {
  media: MediaStreamTrack;
  /** The place in the browser's offers where it receives this, once there is one. */
  transceiver: RTCRtpTransceiver | null;
}

/**
 * Names of RTP header extensions. Packets carry just small numbers, which each offer assigns, so
 * these are looked up in `#extensions`.
 */
const MID = "urn:ietf:params:rtp-hdrext:sdes:mid";
const AUDIO_LEVEL = "urn:ietf:params:rtp-hdrext:ssrc-audio-level";

/**
 * The ids are fixed because the channels are opened as negotiated: nothing is announced on the
 * wire, and both ends must use the same numbers. The second one gives up order and repeats nothing
 * that is lost.
 */
const CHANNELS = [
  { label: "_reliable", id: 100 },
  { label: "_lossy", id: 101, ordered: false, maxRetransmits: 0 },
];

/** One browser in a room. It has one connection for all media, and only the browser makes offers. */
export class Participant {
  readonly sid = newMediaId("PA");
  readonly joinedAt = Date.now();
  readonly peer = openPeer();
  readonly tracks = new Map<string, Track>();
  /** The tracks of others that this browser hears and sees. */
  readonly wanted = new Map<Track, Outgoing>();
  /** The loudest since it was last asked for, 0 to 1. */
  level = 0;
  isSpeaking = false;
  readonly #channels = new Map<string, RTCDataChannel>();
  /**
   * Guards two things: `#listen` runs once, and no offer is requested before the first has been
   * answered.
   */
  #hasAnswered = false;
  #extensions = new Map<string, number>();
  /**
   * The places in the latest offer where the browser only receives, replaced as a whole with each
   * offer.
   */
  #receivingMids = new Set<string>();
  // Another picture in a place that had one already freezes for three seconds.
  readonly #usedMids = new Set<string>();

  constructor(
    readonly room: Room,
    readonly person: RoomPerson,
    readonly socket: WebSocket,
    readonly wantsAll: boolean,
  ) {}

  info(state = ParticipantInfo_State.ACTIVE): ParticipantInfo {
    // Tracks that have no place in an offer yet are left out of the list, though they already make
    // the person a publisher.
    const tracks = [...this.tracks.values()].filter(({ mid }) => mid !== null).map(({ info }) => info);
    const { joinedAt, person, sid } = this;
    return personInfo(person, { sid, state, tracks, joinedAt, isPublisher: this.tracks.size > 0 });
  }

  send(message: Message): void {
    const { socket } = this;
    // Messages for a socket that isn't open are dropped, since a participant outlives its socket
    // for a while.
    if (socket.readyState === socket.OPEN) socket.send(new SignalResponse({ message }).toBinary());
  }

  async handle({ message }: SignalRequest): Promise<void> {
    const { room } = this;
    switch (message.case) {
      case "offer":
        return this.answer(message.value);
      case "addTrack":
        return this.#addTrack(message.value);
      case "mute":
        return this.#setMuted(message.value.sid, message.value.muted);
      case "subscription":
        // Ids are resolved across the room; repeats do no harm, as both methods ignore a track
        // that is already in the wanted state.
        for (const track of room.tracks(message.value.trackSids)) {
          if (message.value.subscribe) this.subscribe(track);
          else this.unsubscribe(track);
        }
        return;
      case "updateMetadata": {
        const { attributes, name } = message.value;
        // An empty name keeps the old one, and attributes that aren't mentioned stay as they were.
        this.person.name = name || this.person.name;
        this.person.attributes = { ...this.person.attributes, ...attributes };
        return room.tellAll({ case: "update", value: { participants: [this.info()] } });
      }
      case "pingReq":
        return this.send({
          case: "pongResp",
          value: { lastPingTimestamp: message.value.timestamp, timestamp: BigInt(Date.now()) },
        });
      case "leave":
        return room.remove(this, DisconnectReason.CLIENT_INITIATED);
    }
  }

  /**
   * Takes in an offer, fills its free places with wanted tracks, answers, and then matches the
   * browser's own tracks to its sending places. Calls must not overlap, because each step works on
   * the state of the same peer; the queue in `Connections` sees to that.
   */
  async answer({ id, sdp: text }: SessionDescription): Promise<void> {
    const { extensions, sdp, sections } = readOffer(text);
    await this.peer.setRemoteDescription({ type: "offer", sdp });
    // Once for the whole connection: a second subscription would forward every packet twice.
    if (!this.#hasAnswered) this.#listen();
    this.#hasAnswered = true;
    this.#extensions = new Map([...this.#extensions, ...extensions]);
    this.#receivingMids = new Set(
      sections.filter(({ direction }) => direction === "recvonly").map(({ mid }) => mid),
    );
    // Before the answer is created, because the directions set here must be part of it.
    const midToTrackId = this.#placeWanted();
    await this.peer.setLocalDescription(await this.peer.createAnswer());
    const answer = { type: "answer", id, sdp: this.peer.localDescription?.sdp, midToTrackId };
    this.send({ case: "answer", value: answer });

    // Matches both `sendonly` and `sendrecv`.
    const sending = sections.filter(({ direction }) => direction.startsWith("send"));
    // Goes through a copy, as `#unpublish` deletes from the map. A track without a place waits for
    // the next offer if this one has none for it; one whose place no longer sends is taken back.
    for (const track of [...this.tracks.values()]) {
      if (track.mid === null) {
        track.mid = this.#placeOf(track, sending)?.mid ?? null;
        if (track.mid !== null) this.room.publish(track);
      } else if (!sending.some(({ mid }) => mid === track.mid)) this.#unpublish(track);
    }
  }

  subscribe(track: Track): void {
    // Nobody gets his own tracks back, and a second request would otherwise replace an entry that
    // may already have a place.
    if (track.owner === this || this.wanted.has(track)) return;
    this.wanted.set(track, { media: new MediaStreamTrack({ kind: track.kind }), transceiver: null });
    this.#requestOffer();
  }

  unsubscribe(track: Track): void {
    const outgoing = this.wanted.get(track);
    if (!outgoing) return;
    // The entry goes, but its place stays in `#usedMids`, so a track wanted later gets another
    // one. The new offer lets the changed direction reach the browser.
    this.wanted.delete(track);
    void outgoing.transceiver?.sender.replaceTrack(null);
    outgoing.transceiver?.setDirection("inactive");
    this.#requestOffer();
  }

  /** The browser turns it off by itself, and says so. */
  muteMicrophone(): void {
    for (const { info } of this.tracks.values()) {
      const isOpen = info.source === TrackSource.MICROPHONE && !info.muted;
      if (isOpen) this.send({ case: "mute", value: { sid: info.sid, muted: true } });
    }
  }

  /** Firefox gives its tracks other ids in offers: there it is the first new one of its kind. */
  #placeOf({ browserId, kind }: Track, sending: Section[]): Section | undefined {
    const tracks = [...this.tracks.values()];
    // A place also counts as known when its id is that of another track here, so the fallback
    // doesn't take what an exact match will claim.
    const isKnown = (place: Section) =>
      tracks.some((track) => track.mid === place.mid || track.browserId === place.trackId);
    return (
      sending.find(({ trackId }) => trackId === browserId) ??
      sending.find((place) => place.kind === kind && !isKnown(place))
    );
  }

  /**
   * The browser finds its track again by `cid` and learns the `sid` that the room uses. The others
   * hear nothing yet: `answer` publishes the track once an offer has a place for it.
   */
  #addTrack(request: AddTrackRequest): void {
    const { cid, type, name, source, muted, width, height, stream } = request;
    const mimeType = type === TrackType.VIDEO ? "video/VP8" : "audio/opus";
    const info = new TrackInfo({
      sid: newMediaId("TR"),
      type,
      name,
      source,
      muted,
      width,
      height,
      stream,
      mimeType,
      disableRed: request.disableRed,
      audioFeatures: request.audioFeatures,
      codecs: [{ mimeType, cid }],
    });
    this.tracks.set(info.sid, new Track(this, cid, info));
    this.send({ case: "trackPublished", value: { cid, track: info } });
  }

  #unpublish(track: Track): void {
    this.tracks.delete(track.info.sid);
    this.room.unpublish(track);
  }

  #setMuted(sid: string, isMuted: boolean): void {
    const track = this.tracks.get(sid);
    if (!track || track.info.muted === isMuted) return;
    track.info.muted = isMuted;
    // Otherwise the loudness from before the change would still be there when the level is next
    // read.
    if (track.info.type === TrackType.AUDIO) this.level = 0;
    this.room.tellOthers(this.info());
  }

  #listen(): void {
    const [transport] = this.peer.dtlsTransports;
    transport?.onRtp.subscribe((packet) => this.#receive(packet));
    // The library's own event can name the wrong track.
    transport?.onRtcp.subscribe((packet) => {
      // A browser that has lost its picture names the source it receives, which is the sender
      // here. The loop leads from that back to the wanted track, which is then asked for a whole
      // picture.
      if (!(packet instanceof RtcpPayloadSpecificFeedback)) return;
      const { feedback } = packet;
      if (!(feedback instanceof PictureLossIndication)) return;
      for (const [track, { transceiver }] of this.wanted) {
        if (transceiver?.sender.ssrc === feedback.mediaSsrc) track.requestWholePicture();
      }
    });
    for (const { label, ...options } of CHANNELS) {
      const channel = this.peer.createDataChannel(label, { negotiated: true, ...options });
      channel.onMessage.subscribe((data) => this.#relay(label, data));
      this.#channels.set(label, channel);
    }
  }

  #receive(packet: RtpPacket): void {
    const { extensions, ssrc } = packet.header;
    // An extension that no offer has named gives undefined as its id, which matches none in the
    // packet.
    const read = (name: string) => extensions.find(({ id }) => id === this.#extensions.get(name))?.payload;
    const tracks = [...this.tracks.values()];
    // Offers name no source for pictures. Their first packets tell the place in the offer instead.
    const mid = read(MID)?.toString();
    // The source is tried first. A match by place is needed at the start, and the line that stores
    // `ssrc` lets later packets without the extension find the track.
    const track =
      tracks.find((it) => it.ssrc === ssrc) ?? tracks.find((it) => it.mid !== null && it.mid === mid);
    if (!track) return;
    track.ssrc = ssrc;
    const loudness = track.info.type === TrackType.AUDIO && !track.info.muted && read(AUDIO_LEVEL)?.[0];
    // The low seven bits are decibels below full scale: 0 gives 1, 20 gives 0.1 and 40 gives 0.01.
    // The top bit is a flag and is masked off. The maximum keeps a short peak until it is read.
    if (typeof loudness === "number") this.level = Math.max(this.level, 10 ** (-(loudness & 127) / 20));
    track.forward(packet);
  }

  #relay(label: string, data: string | Buffer): void {
    if (typeof data === "string") return;
    const packet = DataPacket.fromBinary(data);
    // Written over whatever the packet said, so receivers see the participant whose connection it
    // came by.
    packet.participantSid = this.sid;
    packet.participantIdentity = this.person.identity;
    const to = packet.destinationIdentities;
    for (const other of this.room.participants) {
      // An empty list of destinations means everybody else. The copy goes out on the channel with
      // the same label, so it keeps that kind of delivery; whoever has no such channel yet is
      // passed over.
      const isMeant = other !== this && (to.length === 0 || to.includes(other.person.identity));
      if (isMeant) other.#channels.get(label)?.send(Buffer.from(packet.toBinary()));
    }
  }

  #freePlaces(kind: string): RTCRtpTransceiver[] {
    return this.peer.getTransceivers().filter(({ kind: itsKind, mid }) => {
      // Free means: of this kind, received by the browser in its latest offer, and not used by any
      // track before.
      return itsKind === kind && mid && this.#receivingMids.has(mid) && !this.#usedMids.has(mid);
    });
  }

  #waiting(kind: string): [Track, Outgoing][] {
    return [...this.wanted].filter(([, { media, transceiver }]) => !transceiver && media.kind === kind);
  }

  /** Gives each wanted track a place of its own in the browser's offer, and says which is where. */
  #placeWanted(): Record<string, string> {
    for (const kind of ["audio", "video"]) {
      const free = this.#freePlaces(kind);
      for (const [track, outgoing] of this.#waiting(kind)) {
        const transceiver = free.shift();
        // The remaining tracks of this kind keep null and stay in `#waiting` for a later offer.
        if (!transceiver?.mid) break;
        outgoing.transceiver = transceiver;
        this.#usedMids.add(transceiver.mid);
        void transceiver.sender.replaceTrack(outgoing.media);
        // So the browser knows whose it is.
        transceiver.sender.streamId = `${track.owner.sid}|${track.info.sid}`;
        // Seen from this side: it answers the browser's `recvonly`.
        transceiver.setDirection("sendonly");
      }
    }
    // Covers tracks placed by earlier offers as well, so each answer has the full map. Those still
    // waiting have no mid and are filtered out.
    const placed = [...this.wanted].map(
      ([{ info }, { transceiver }]) => [transceiver?.mid, info.sid] as const,
    );
    return Object.fromEntries(placed.filter(([mid]) => mid));
  }

  /** With more places, if there are too few for what is wanted. */
  #requestOffer(): void {
    // The first offer is on its way then.
    if (!this.#hasAnswered) return;
    // Three waiting tracks and one free place make 2; more places than tracks make 0. The message
    // goes out even with two zeros, because `unsubscribe` needs a new offer without new places.
    const missing = (kind: string) => Math.max(0, this.#waiting(kind).length - this.#freePlaces(kind).length);
    this.send({
      case: "mediaSectionsRequirement",
      value: { numAudios: missing("audio"), numVideos: missing("video") },
    });
  }
}
