import { type CallPlace, cancelAllCallInvites } from "@/entities/call-invites/api";
import { clearInviteStatuses, hasRingingInvite } from "@/entities/call-invites/statusStore";
import {
  changeCall,
  endCall,
  getCallEntry,
  leaveCallEntry,
  setCallConnected,
  setCallParticipants,
} from "@/entities/calls/changes";
import { memberOfCall } from "@/entities/calls/memberOfCall";
import { mergeCallRoster } from "@/entities/calls/rosters";
import { type CalledThread, callKey, useCallStore } from "@/entities/calls/store";
import { callMedia } from "@/shared/lib/call-media/callMedia";
import type { CallParticipant } from "@/shared/lib/call-media/callParticipant";
import {
  isAiAgentIdentity,
  isIdentityOfUser,
  participantIdFromIdentity,
  userIdFromUserKey,
} from "@/shared/lib/call-media/identities";
import { translate } from "@/shared/lib/i18n/translate";
import {
  forceReconnectAllTeamSockets,
  isTeamSocketHealthy,
  teamLastMessageAge,
} from "@/shared/lib/realtime/teamSockets";
import type { PushOptions } from "@/shared/lib/realtime/topicEvents";
import { registerResetStep } from "@/shared/lib/session/resetSteps";
import { playJoinChime } from "@/shared/lib/sounds/joinChime";
import { type CallLine, tellCall } from "./callLine";
import { type CallDisconnect, callDomainOf } from "./callSession";
import { ServerPresence } from "./ServerPresence";

const WATCH_MS = 30_000;
const SILENCE_MS = 60_000;
/** The service tells of a leave a little before the media room does. */
const OWN_LEAVE_MS = 15_000;

/** By the media server's numbers; after the others the user may join again. */
const FINAL_REASONS: Partial<Record<number, CallDisconnect>> = {
  2: "duplicate-identity",
  4: "removed",
  5: "room-deleted",
};

/** What opens the media room. */
export interface RoomPass {
  roomName: string;
  token: string;
  serverUrl: string;
  /** Unless the user has said how he wants to enter. */
  isSilent?: boolean;
}

interface JoinedCallOptions {
  place: CallPlace;
  line: CallLine;
  /** The viewer's number among the members may be known only after he has joined. */
  getViewerId: () => string | null;
  onServerDisconnect: (why: CallDisconnect, place: CallPlace) => void;
}

let current: JoinedCall | null = null;

/** The one call that this window is in, or that of the conversation. */
export const joinedCall = (place?: CalledThread): JoinedCall | null =>
  !place || (current && callKey(current.place) === callKey(place)) ? current : null;

/** The service hasn't yet heard that the user leaves them. */
const leaving = new Set<string>();

/** What is told of the call may be from before the user left it. */
export const isLeaving = (key: string): boolean => leaving.has(key);

const NEWS_LASTS_MS = 5000;
let putOut: { key: string; at: number } | null = null;

export function notePutOut(place: CalledThread): void {
  putOut = { key: callKey(place), at: Date.now() };
}

/** The user has been in the call until now, or was about to be, and hasn't left it himself. */
export const wasJustPutOut = (place: CalledThread): boolean =>
  putOut?.key === callKey(place) && Date.now() - putOut.at < NEWS_LASTS_MS;

/** This window's part in a call: from when the service counts the viewer in until he has left the media room. */
export class JoinedCall {
  readonly place: CallPlace;
  /** Who was in the media room last. */
  #inRoom: readonly string[] | null = null;
  /** Who is there for the service: it may tell of somebody before he is in the media room, which has no pictures. */
  #told: readonly CallParticipant[] = [];
  /** When the service said that the viewer has left, though this window hasn't. */
  #leftAt = Number.NEGATIVE_INFINITY;
  readonly #presence: ServerPresence;
  readonly #stopWatching: () => void;
  #goodbye: Promise<unknown> | null = null;

  constructor(private readonly options: JoinedCallOptions) {
    this.place = options.place;
    this.#presence = new ServerPresence({
      getViewerId: options.getViewerId,
      isIn: () => callMedia.isConnected && this.#entry?.isConnected === true && !this.#hasJustLeft(),
      announce: () =>
        void this.tell("call_join").then(
          () => this.tellSound(),
          () => {},
        ),
    });
    const timer = setInterval(() => this.#lookAround(), WATCH_MS);
    const unsubscribe = useCallStore.subscribe(() => {
      // The call is over: whoever stayed in its media room would sit there alone.
      if (!this.#entry) void this.#exit();
    });
    this.#stopWatching = () => {
      clearInterval(timer);
      unsubscribe();
    };
    current = this;
  }

  tell(event: string, payload?: object, options?: PushOptions) {
    return tellCall(this.options.line, event, payload, options);
  }

  enter(pass: RoomPass) {
    const setReconnecting = (isReconnecting: boolean) => changeCall(this.place, { isReconnecting });
    return callMedia.connect({
      ...pass,
      fallbackName: translate("call.participantFallback"),
      onParticipantsChanged: (people) => this.#showRoom(people),
      onReconnecting: () => setReconnecting(true),
      onReconnected: () => setReconnecting(false),
      onDisconnected: (reason) => this.#onDisconnected(reason),
    });
  }

  /** Whether the user hears the others. The service knows how it was before a break, or at his other device. */
  tellSound(): void {
    const viewerId = this.options.getViewerId();
    const own = this.#entry?.participants.find(({ id }) => isIdentityOfUser(id, viewerId));
    const muted = callMedia.isSoundOff;
    if ((own?.isAudioMuted ?? false) === muted) return;
    void this.tell("call_set_audio_muted", { muted }).catch(() => {});
  }

  /** Without `isFlushed` nobody waits for the service. */
  async leave({ isFlushed = false } = {}): Promise<void> {
    const { place } = this.options;
    const told = this.#sayGoodbye();
    if (hasRingingInvite()) void cancelAllCallInvites(place).catch(() => {});
    clearInviteStatuses();
    if (isFlushed) await told;
    const out = this.#exit();
    leaveCallEntry(this.place, this.options.getViewerId());
    await out;
  }

  /** For a viewer who hasn't come as far as into the media room. */
  async giveUp(): Promise<void> {
    void this.#sayGoodbye();
    await this.#exit();
  }

  /** For a call that is over for the service already. */
  async end(why: CallDisconnect): Promise<void> {
    const out = this.#exit();
    this.#putOut(why);
    await out;
  }

  #sayGoodbye(): Promise<unknown> {
    if (!this.#goodbye) {
      const key = callKey(this.place);
      leaving.add(key);
      this.#goodbye = this.tell("call_leave")
        .catch(() => {})
        .finally(() => leaving.delete(key));
    }
    return this.#goodbye;
  }

  async #exit(): Promise<void> {
    this.#forget();
    await callMedia.disconnect().catch(() => {});
  }

  /** Who is in the call, as the service tells it. */
  hearRoster(people: readonly CallParticipant[]): void {
    this.#told = people;
    this.#presence.hear(people);
  }

  /** The service says that the viewer has left: he is in the call on another device, or about to be put out. */
  noteLeft(): void {
    this.#leftAt = Date.now();
  }

  get #entry() {
    return getCallEntry(this.place);
  }

  #hasJustLeft(): boolean {
    return Date.now() - this.#leftAt < OWN_LEAVE_MS;
  }

  #forget(): void {
    this.#stopWatching();
    if (current !== this) return;
    current = null;
    if (!this.#goodbye) notePutOut(this.place);
  }

  /** A hidden page may not notice that its line is dead. */
  #lookAround(): void {
    if (!callMedia.isConnected || !isTeamSocketHealthy()) return;
    if ((teamLastMessageAge(this.place.teamId) ?? 0) > SILENCE_MS) forceReconnectAllTeamSockets();
    else this.#presence.check();
  }

  #showRoom(people: readonly CallParticipant[]): void {
    const call = this.#entry;
    if (!call?.isConnected && !call?.pendingJoin) return;
    const domain = callDomainOf(this.place.threadId);
    const roster = people.map((one): CallParticipant => {
      const id = participantIdFromIdentity(domain, one.id);
      const isSame = (other: CallParticipant) => other.id === id;
      const known = call.participants.find(isSame);
      const member = memberOfCall(this.place.teamId, userIdFromUserKey(id));
      return {
        ...one,
        id,
        name: one.name.trim() || translate("call.participantFallback"),
        avatarUrl: known?.avatarUrl ?? this.#told.find(isSame)?.avatarUrl ?? member?.avatarUrl ?? null,
        isAudioMuted: known?.isAudioMuted ?? false,
      };
    });
    // Whoever is called by phone, or has just come, may not be in the room yet.
    const preserveExistingMissing = !call.hasLiveKitRoster;
    setCallParticipants(
      this.place,
      mergeCallRoster(call.participants, roster, { preferUpdate: true, preserveExistingMissing }),
    );
    changeCall(this.place, { hasLiveKitRoster: true });

    const ids = roster.map(({ id }) => id);
    if (hasNewcomer(this.#inRoom, ids)) playJoinChime();
    this.#inRoom = ids;
  }

  #onDisconnected(reason: number | undefined): void {
    this.#forget();
    const why = FINAL_REASONS[reason ?? 0];
    if (!why) {
      setCallConnected(this.place, false);
      return;
    }
    // Whoever was silent in it isn't so in the next one, unless he is there already.
    if (!callMedia.room) void callMedia.disconnect();
    const isElsewhere = why === "removed" && this.#hasJustLeft();
    this.#putOut(isElsewhere ? "duplicate-identity" : why);
  }

  #putOut(why: CallDisconnect): void {
    if (why === "room-deleted") endCall(this.place);
    else leaveCallEntry(this.place, why === "removed" ? this.options.getViewerId() : null);
    // Whoever goes on to his next call doesn't hear any more that nobody is called into this one.
    if (!current) clearInviteStatuses();
    // Whoever leaves last closes the room himself.
    if (!this.#goodbye) this.options.onServerDisconnect(why, this.place);
  }
}

/** Agents come without a sound. */
function hasNewcomer(before: readonly string[] | null, now: readonly string[]): boolean {
  if (!before) return now.length > 0;
  return now.some((id) => !before.includes(id) && !isAiAgentIdentity(id));
}

// While the connections still stand.
registerResetStep(() => current?.leave(), "work");
